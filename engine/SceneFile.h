// Scenes and templates as files under content/:
//
//     {"name": "Card", "components": [{"CardUI": {"itemImage": "Picture", "buyButton": "Buy"}}],
//      "children": [{"name": "Picture", "components": [{"ImageWidget": {}}]},
//                   {"name": "Buy", "template": "PriceButton", "set": {"Label:TextWidget.text": "FREE"}}]}
//
// A template is one such object, a scene is {"objects": [...]}. An object may have:
//   name, active, layer, position, rotation (degrees), scale (a vector or one number)
//   components   each with its fields
//   children     further objects
//   template     the name of another file, of which this object is a copy
//   set          changes inside the copy: "path:Component.field" or "path:active"; no path means the object itself
//
// A field that refers to an object or a component holds a path from the file's root ("Panel/Title"), a name that only
// one object in the file bears, "." for the own object or "./Title" for one below it, or {"template": "Name"}.
#pragma once

#include <memory>
#include <string>

#include "engine/Scene.h"

namespace Pendra {
class JsonValue;
}

namespace Pendra::Engine {

// Builds the objects of a file, asleep, so that it can be done a little in every frame. Errors are JsonErrors that
// name the file, the object and what is wrong.
class SceneFile {
public:
    SceneFile(const std::string& path, Scene& scene);
    ~SceneFile();

    // Takes so many steps, one for an object or a component. True when everything is built.
    bool Continue(int steps);
    float Progress() const;  // from 0 to 1

    // The objects at the file's root, as far as they are made.
    const std::vector<GameObject*>& Roots() const;

private:
    class Builder;
    std::unique_ptr<Builder> builder;
};

}  // namespace Pendra::Engine
