/*
 * Makes the interface's components and data assets known to the engine, and reads sprites from
 * JSON with a check of the result. Components and assets go to separate registrations.
 */
#include "engine/ui/InterfaceContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DropdownWidget.h"
#include "engine/ui/ImageWidget.h"
#include "engine/ui/InputFieldWidget.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextWidget.h"

namespace Pendra {

void JsonForm<Engine::Sprite>::Read(const JsonValue& json, Engine::Sprite& sprite) {
    ReadFields(json, sprite);
    // Comes after ReadFields, because it judges the filled sprite; an empty string means that
    // there is nothing to report.
    if (const std::string fault = sprite.Fault(); !fault.empty()) json.Fail(fault);
}

void Engine::RegisterInterfaceContent() {
    ComponentRegistry::Register<ButtonWidget, Canvas, ColumnLayout, DropdownWidget, DropShadow, GridLayout, ImageWidget,
                                InputFieldWidget, Mask, RectTransform, RowLayout, SafeArea, TextWidget, TouchArea>();
    RegisterDataAssets<Font, FontMaterial, Sprite>();
}

}  // namespace Pendra
