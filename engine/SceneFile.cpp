/*
 * Turns the JSON of a scene or template into sleeping objects in two passes that share one step
 * counter. Making an object queues its children, its "set" changes and, for each of its
 * components, a reading of the fields. These readings begin when no object is left to make, so a
 * field may refer to an object that stands later in the file. The builder is the document's
 * context, and so answers such references from the object at hand, the roots and the names
 * gathered in the first pass.
 */
#include "engine/SceneFile.h"

#include <array>
#include <unordered_map>

#include "base/Text.h"
#include "engine/ComponentRegistry.h"
#include "engine/Content.h"
#include "engine/Templates.h"

namespace Pendra::Engine {
namespace {

// "Label:TextWidget.text" in its parts.
struct SetName {
    // Views into the text given to the constructor, which has to outlive them.
    std::string_view path, component, field;

    explicit SetName(std::string_view name) {
        if (const std::size_t colon = name.find(':'); colon != name.npos) {
            path = name.substr(0, colon);
            name.remove_prefix(colon + 1);
        }
        // Without a dot all that is left is the field: "Picture:active" gives the path "Picture",
        // no component and the field "active", which Set then takes for a property of the object
        // itself.
        const std::size_t dot = name.find('.');
        component = dot == name.npos ? "" : name.substr(0, dot);
        field = dot == name.npos ? name : name.substr(dot + 1);
    }
};

std::vector<JsonValue> ElementsOf(const JsonValue& list) {
    if (!list.IsArray()) {
        list.Fail("expected a list");
    }
    std::vector<JsonValue> elements;
    elements.reserve(list.Size());
    for (std::size_t i = 0; i < list.Size(); ++i) {
        elements.push_back(list[i]);
    }
    return elements;
}

// Counts what this file lists, at all depths: an object with two children gives 3. A copy of a
// template counts as one, whatever is inside it.
int CountObjects(const JsonValue& objects) {
    int count = 0;
    for (const JsonValue& object : ElementsOf(objects)) {
        const auto children = object.Member("children");
        count += 1 + (children ? CountObjects(*children) : 0);
    }
    return count;
}

}  // namespace

class SceneFile::Builder : ReferenceReader {
public:
    // Only schedules the first objects; they are made in Continue. A file with "objects" is a
    // scene, and the root of any other file is itself the one object to make.
    Builder(const std::string& path, Scene& scene)
        : scene(scene), document(Content::Read(path), {.source = path, .strict = true, .context = this}) {
        const JsonValue root = document.Root();
        if (const auto objects = root.Member("objects")) {
            root.RefuseMembersBesides(std::array<std::string_view, 1>{"objects"});
            isScene = true;
            objectCount = CountObjects(*objects);
            ScheduleAll(*objects, nullptr);
        } else {
            objectCount = 1;
            if (const auto children = root.Member("children")) {
                objectCount += CountObjects(*children);
            }
            toMake.push_back({root, nullptr});
        }
    }

    // One step makes an object or does one reading. Making can lengthen both queues, so readings
    // have to wait until the first queue is used up.
    bool Continue(int steps) {
        for (; steps > 0; --steps) {
            if (made < toMake.size()) {
                // A copy, because MakeObject appends children to toMake, which may move its
                // elements.
                const Making next = toMake[made++];
                MakeObject(next.json, next.parent);
            } else if (read < toRead.size()) {
                const Reading next = toRead[read++];
                InObject(*next.object, [&] { ReadFieldsOf(next); });
            } else {
                return true;
            }
        }
        // Tells the caller at once when the last step finished the work, instead of at the next
        // call.
        return made == toMake.size() && read == toRead.size();
    }

    // The number of objects is known from the start, that of readings grows as they are made. So
    // the share can fall back: with 4 objects, 2 made and 1 reading queued it is 2/5; a third
    // object with 5 components makes it 3/10. The 1 keeps an empty scene from dividing 0 by 0.
    float Progress() const {
        const auto done = static_cast<float>(made) + static_cast<float>(read);
        const auto all = static_cast<float>(objectCount) + static_cast<float>(std::max(toRead.size(), std::size_t{1}));
        return std::min(done / all, 1.0f);
    }

    std::vector<GameObject*> roots;

private:
    struct Making {
        JsonValue json;
        Transform* parent;
    };
    // The fields of a component, or without one the changes that an object makes in its template.
    struct Reading {
        JsonValue json;
        GameObject* object;
        Component* component;
    };

    // Errors name the object, whose place in the JSON alone is hard to find.
    template <class Function>
    void InObject(GameObject& object, Function function) {
        // Find resolves "." and "./" from this object, so it must be set before a field is read.
        current = &object;
        try {
            function();
        } catch (const JsonError& error) {
            throw JsonError(std::string(error.what()) + " (object " + Quoted(object.Path()) + ")");
        }
    }

    void ScheduleAll(const JsonValue& objects, Transform* parent) {
        for (const JsonValue& object : ElementsOf(objects)) {
            toMake.push_back({object, parent});
        }
    }

    void MakeObject(const JsonValue& json, Transform* parent) {
        // Stands outside InObject, since there is no object yet whose path an error could give.
        GameObject& object = MakeBareObject(json, parent);
        if (!parent) {
            roots.push_back(&object);
        }
        InObject(object, [&] {
            json.RefuseMembersBesides(std::array<std::string_view, 10>{"name", "active", "layer", "position",
                                                                       "rotation", "scale", "components", "children",
                                                                       "template", "set"});
            // The result is ignored: members such as "components" are no properties and are
            // handled below, and unknown names were refused above.
            for (std::size_t i = 0; i < json.Size(); ++i) {
                ReadProperty(json.NameOfMember(i), json[i], object);
            }
            if (const auto components = json.Member("components")) {
                for (const JsonValue& component : ElementsOf(*components)) {
                    AddComponent(component, object, json.Member("template").has_value());
                }
            }
            // Queued behind the object's own components, so these have their fields by the time
            // the changes are applied.
            if (const auto changes = json.Member("set")) {
                toRead.push_back({*changes, &object, nullptr});
            }
            if (const auto children = json.Member("children")) {
                ScheduleAll(*children, &object.Transform());
            }
        });
        // Comes after the properties, as a copy may get its name from them. With two objects
        // called "Icon" the second emplace fails and the entry turns null; a third leaves it null.
        const auto [known, isNew] = ownNames.emplace(object.Name(), &object);
        if (!isNew) {
            known->second = nullptr;  // the name alone tells no longer which object is meant
        }
    }

    GameObject& MakeBareObject(const JsonValue& json, Transform* parent) {
        if (const auto name = json.Member("template")) {
            // If the template is not known yet, its whole file is read within this one step.
            return CopiedObjects::Copy(Templates::Named(*name), parent, scene);
        }
        if (!json.Member("name")) {
            json.Fail("needs a name or a template");
        }
        return GameObject::CreateAsleep(json.Member("name")->Text(), parent, scene);
    }

    // False when the name is none of an object's own properties.
    bool ReadProperty(std::string_view name, const JsonValue& json, GameObject& object) {
        Transform& transform = object.Transform();
        // Starts at zero, so a position of {"x": 5} means 5, 0, 0.
        float3 vector{};
        if (name == "name") {
            object.SetName(json.Text());
        } else if (name == "active") {
            object.activeSelf = json.Boolean();
        } else if (name == "layer") {
            ReadJson(json, object.layer);
        } else if (name == "position") {
            ReadJson(json, vector);
            transform.SetLocalPosition(vector);
        } else if (name == "rotation") {
            ReadJson(json, vector);
            transform.SetLocalEulerAngles(vector);
        } else if (name == "scale") {
            // The number 2 gives 2, 2, 2. {"x": 2} is refused, because 2, 0, 0 would flatten the
            // object.
            if (json.IsNumber()) {
                vector = float3{1, 1, 1} * json.SingleNumber();
            } else if (json.IsObject() && json.Size() < 3) {
                json.Fail("needs x, y and z, or is one number");  // what is missing would be 0
            } else {
                ReadJson(json, vector);
            }
            transform.SetLocalScale(vector);
        } else {
            return false;
        }
        return true;
    }

    // Adds the component now and leaves its fields for the second pass, so that other objects can
    // already refer to it.
    void AddComponent(const JsonValue& json, GameObject& object, bool isCopy) {
        if (!json.IsObject() || json.Size() != 1) {
            json.Fail("expected one component, such as {\"ImageWidget\": {}}");
        }
        const JsonValue fields = json[0];
        const std::string& name = json.NameOfMember(0);
        const RegisteredComponent* registered = ComponentRegistry::Find(name);
        if (!registered) {
            fields.Fail("no component is called " + Quoted(name));
        }
        // In a copy a second component of the same name would most likely be meant as a change to
        // the first. A plain object listing one twice is not stopped here.
        if (isCopy && ComponentNamed(object, name)) {
            fields.Fail("the template has a " + name + " already; change it with \"set\"");
        }
        toRead.push_back({fields, &object, &object.AddAsleep(*registered->type)});
    }

    // The first one, if the object has several of that name.
    static Component* ComponentNamed(const GameObject& object, std::string_view name) {
        const auto& components = object.Components();
        const auto found =
            std::ranges::find(components, name, [](const Component* component) { return component->Type().name; });
        return found == components.end() ? nullptr : *found;
    }

    void ReadFieldsOf(const Reading& reading) {
        if (reading.component) {
            ComponentRegistry::Find(reading.component->Type())->read(reading.json, *reading.component);
            return;
        }
        for (std::size_t i = 0; i < reading.json.Size(); ++i) {
            Set(reading.json.NameOfMember(i), reading.json[i], *reading.object);
        }
    }

    // For "Label:TextWidget.text", Find goes from the copy to Label, ComponentNamed picks its
    // TextWidget, and readField gets only "text", so the other fields keep what the template gave
    // them. An empty path stays at the copy itself.
    void Set(const std::string& text, const JsonValue& json, GameObject& object) {
        const SetName name(text);
        Transform* place = name.path.empty() ? &object.Transform() : object.Transform().Find(name.path);
        if (!place) {
            json.Fail("nothing is called " + Quoted(name.path) + " in the template");
        }
        GameObject& target = place->GameObject();
        if (name.component.empty()) {
            if (!ReadProperty(name.field, json, target)) {
                json.Fail("an object has no " + Quoted(name.field));
            }
            return;
        }
        Component* component = ComponentNamed(target, name.component);
        if (!component) {
            json.Fail(Quoted(target.Name()) + " has no " + std::string(name.component));
        }
        if (!ComponentRegistry::Find(component->Type())->readField(json, *component, name.field)) {
            json.Fail(std::string(name.component) + " has no field " + Quoted(name.field));
        }
    }

    // Tries the file's root paths before plain names, so in a scene a root called "Title" is found
    // even if deeper objects bear that name too. Names the file gives itself come before those
    // inside its copies, which are searched last.
    GameObject& Find(const JsonValue& json) override {
        const std::string& name = json.Text();
        if (name == ".") {
            return *current;
        }
        if (name.starts_with("./")) {
            if (Transform* found = current->Transform().Find(std::string_view(name).substr(2))) {
                return found->GameObject();
            }
            json.Fail("nothing is called so below the object");
        }
        if (GameObject* found = AtPath(name)) {
            return *found;
        }
        const auto own = ownNames.find(name);
        if (own == ownNames.end()) {
            return FindInTemplates(json, name);
        }
        // Null marks a name that MakeObject met more than once.
        if (!own->second) {
            json.Fail("several objects are called " + Quoted(name) + "; write the path to one");
        }
        return *own->second;
    }

    // From the root object of a template, or the root of a scene.
    GameObject* AtPath(std::string_view path) {
        // A template's paths start below its root and leave out the root's own name. The front
        // exists, as fields are read only when all objects are made.
        if (!isScene) {
            const Transform* found = roots.front()->Transform().Find(path);
            return found ? &found->GameObject() : nullptr;
        }
        // "Panel/Title" looks for a root "Panel" and below it for "Title"; without a slash the
        // whole text is the root's name. If several roots share the name, the first that has the
        // rest of the path below it is taken.
        const std::size_t slash = path.find('/');
        for (GameObject* root : roots) {
            if (root->Name() == path.substr(0, slash)) {
                const Transform* found =
                    slash == path.npos ? &root->Transform() : root->Transform().Find(path.substr(slash + 1));
                if (found) {
                    return &found->GameObject();
                }
            }
        }
        return nullptr;
    }

    // A name inside one of the templates that this file uses.
    GameObject& FindInTemplates(const JsonValue& json, const std::string& name) {
        GameObject* found = nullptr;
        for (const GameObject* root : roots) {
            // Inactive objects have to be included, as nothing is awake while the file is being
            // built.
            for (const Transform* place : root->GetComponentsInChildren<Transform>(Inactive::Include)) {
                if (place->Name() == name) {
                    // The walk goes on after a match just to notice a second one, rather than
                    // silently taking the first.
                    if (found) {
                        json.Fail("several objects are called " + Quoted(name) + "; write the path to one");
                    }
                    found = &place->GameObject();
                }
            }
        }
        if (!found) {
            json.Fail("no object is called " + Quoted(name));
        }
        return *found;
    }

    Scene& scene;
    // Lives as long as the builder, since queued values are still read from it in later calls.
    JsonDocument document;
    bool isScene = false;
    int objectCount = 0;
    GameObject* current = nullptr;

    std::vector<Making> toMake;  // parents before their children, siblings in order
    std::vector<Reading> toRead;
    // The next entries to handle. The queues are never shortened, so these also count what is
    // done.
    std::size_t made = 0, read = 0;
    std::unordered_map<std::string, GameObject*> ownNames;
};

SceneFile::SceneFile(const std::string& path, Scene& scene) : builder(std::make_unique<Builder>(path, scene)) {}
// Defined here because the unique_ptr can delete a Builder only where the class is complete.
SceneFile::~SceneFile() = default;

bool SceneFile::Continue(int steps) {
    return builder->Continue(steps);
}
float SceneFile::Progress() const {
    return builder->Progress();
}
const std::vector<GameObject*>& SceneFile::Roots() const {
    return builder->roots;
}

}  // namespace Pendra::Engine
