// Names a folder of the project for the tools that make content.
#pragma once

#include <string>

#include "base/Fields.h"

namespace Pendra::Utilities {

class FolderReference {
public:
    const std::string& GUID() const { return guid; }
    bool IsAssigned() const { return !guid.empty(); }

    static constexpr auto Fields() { return FieldsOf(Field{"guid", &FolderReference::guid}); }

private:
    std::string guid;
};

}  // namespace Pendra::Utilities
