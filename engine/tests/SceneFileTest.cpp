/*
 * Checks how JSON files become templates and scenes, and how scenes replace, join and leave one
 * another. The fixture registers the component types, writes two templates into a temporary folder
 * and points Content at it. The tests write more files where they need them and then ask for them
 * by bare name, through FindTemplate, SceneManager::Load or LoadAsync. A component type has to be
 * registered before a file that names it is read. The TestScene supplies the first active scene
 * and plays the frames that asynchronous loading needs.
 */
#include "engine/SceneFile.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/ComponentRegistry.h"
#include "engine/Content.h"
#include "engine/TestScene.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Engine {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

struct Picture : Component {
    std::string sprite = "none";

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"sprite", &Picture::sprite}); }
};

struct Label : Component {
    std::string text;
    float size = 12;

    static constexpr auto Fields() {
        // The default of 12 lies inside the range; a file that gives 0 has to be refused as out of
        // range.
        return FieldsOf<Component>(Field{"text", &Label::text}, Field{"size", &Label::size}.Between(1, 100));
    }
};

// A plain struct, not a component: it puts a reference inside a list element, where it has to be
// resolved just like one that sits directly in the component.
struct Line {
    Ref<Label> label;
    static constexpr auto Fields() { return FieldsOf(Field{"label", &Line::label}); }
};

// Holds a reference of each kind the files below use: a child by path, the card's own transform by
// ".", another template, and labels nested in a list. seenInAwake is not among the Fields, so it
// shows only what Awake wrote.
struct Card : Component {
    Ref<Picture> picture;
    Ref<Engine::Transform> place;
    Ref<Engine::GameObject> row;
    std::vector<Line> lines;
    std::string seenInAwake;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"picture", &Card::picture}, Field{"place", &Card::place},
                                   Field{"row", &Card::row}, Field{"lines", &Card::lines});
    }
    // Keeps what was visible at this moment: an empty text would mean that Awake ran before the
    // reference to the picture was filled in.
    void Awake() override { seenInAwake = picture ? picture->sprite : ""; }
};

struct SceneFileTest : testing::Test {
    SceneFileTest() {
        ComponentRegistry::Register<Picture, Label, Card>();
        Write("templates/PriceButton", R"({"name": "PriceButton", "children": [
            {"name": "Text", "position": [0, 1, 0], "components": [{"Label": {"text": "0"}}]}]})");
        // Uses PriceButton in two ways: "row" refers to the template itself, while the child "Buy"
        // is a copy of it. A key in "set" reads path, component, field, so "Text:Label.text"
        // replaces the "0" in this one copy by "FREE".
        Write("templates/Card", R"({"name": "Card", "components": [{"Card":
                {"picture": "Front", "place": ".", "row": {"template": "PriceButton"}, "lines": [{"label": "Buy/Text"}]}}],
            "children": [{"name": "Front", "components": [{"Picture": {"sprite": "Club"}}]},
                         {"name": "Buy", "template": "PriceButton", "scale": 2, "set": {"Text:Label.text": "FREE"}}]})");
    }
    // The body of a destructor runs before the members go, so Content's folder is changed while
    // the old one still exists on disk.
    ~SceneFileTest() override { Content::SetFolder(""); }

    void Write(const std::string& name, const std::string& text) {
        folder.Write(name + ".json", text);
        Content::SetFolder(folder.Path());  // looks again at what there is
    }

    // Declared before the scene and therefore destroyed after it: the files outlast the objects
    // that were read from them.
    TestFolder folder;
    TestScene scene;
};

TEST_F(SceneFileTest, ReadsATemplateWithItsReferencesAndNestedTemplates) {
    const auto& original = *FindTemplate("Card").GetComponent<Card>();
    // The template itself never woke up; only its copies run Awake, and they have done so when
    // Instantiate returns.
    EXPECT_EQ(original.seenInAwake, "");
    // Two copies of one template show that each card refers to its own children and not to those
    // of the template or of the other copy.
    for (const Card* card : {&Instantiate(original), &Instantiate(original)}) {
        EXPECT_EQ(card->seenInAwake, "Club");
        EXPECT_EQ(card->picture, card->Transform().Find("Front")->GetComponent<Picture>());
        EXPECT_EQ(card->place, &card->Transform());
        EXPECT_EQ(card->lines.at(0).label, card->Transform().Find("Buy/Text")->GetComponent<Label>());
        EXPECT_EQ(card->lines.at(0).label->text, "FREE");
        // The text sits at height 1 in a button scaled by 2, which puts it at height 2.
        EXPECT_EQ(card->lines.at(0).label->Transform().Position(), (float3{0, 2, 0}));
        // A reference to a template stays with the template; it isn't turned into a copy.
        EXPECT_EQ(card->row, &FindTemplate("PriceButton"));
    }
    // The template holds a Card too, but it must not be counted among the living ones.
    EXPECT_THAT(FindObjectsOfType<Card>(), testing::SizeIs(2));
}

TEST_F(SceneFileTest, CopiesALivingObjectEvenBelowItself) {
    Card& original = Instantiate(*FindTemplate("Card").GetComponent<Card>());
    original.picture->sprite = "Ball";
    original.lines.push_back({&scene.Add<Label>()});
    original.seenInAwake = "changed";
    // The parent of the copy is the object being copied, so the copy must not take itself in as
    // well. The original ends up with three children: Front, Buy and the copy. Awake runs anew and
    // reads "Ball", whatever seenInAwake held before.
    const Card& copy = Instantiate(original, &original.Transform());
    EXPECT_EQ(copy.Transform().Parent(), &original.Transform());
    EXPECT_EQ(copy.seenInAwake, "Ball");
    EXPECT_NE(copy.picture, original.picture);
    EXPECT_NE(copy.lines.at(0).label, original.lines.at(0).label);
    EXPECT_EQ(copy.lines.at(1).label, original.lines.at(1).label);
    EXPECT_EQ(original.Transform().ChildCount(), 3);
}

// Each case pairs one faulty object with the pieces its message must contain. Where only one piece
// is given, front and back are the same.
TEST_F(SceneFileTest, RefusesWhatNothingAnswersToAndTellsWhere) {
    const std::string parts = R"({"name": "Part"}, {"name": "Twin"}, {"name": "Box", "children": [{"name": "Twin"}]})";
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {R"({"name": "A", "components": [{"Labell": {}}]})", {"Labell", "no component is called"}},
        {R"({"name": "A", "components": [{"Label": {"txt": "x"}}]})", {"Label.txt", "unknown"}},
        {R"({"name": "A", "components": [{"Label": {"size": 0}}]})", {"Label.size", "out of range"}},
        {R"({"name": "A", "components": [{"Card": {"picture": "Frontt"}}]})", {"picture", "\"Frontt\""}},
        {R"({"name": "A", "components": [{"Card": {"picture": "Part"}}]})", {"\"Root/Part\" has no Picture"}},
        {R"({"name": "A", "components": [{"Card": {"row": {"template": "Nothing"}}}]})", {"no template", "Nothing"}},
        {R"({"name": "A", "components": {"Label": {}}})", {"components: expected a list"}},
        {R"({"name": "A", "template": "Card", "set": [1]})", {"set: expected an object"}},
        {R"({"name": "A", "scale": {"x": 2}})", {"scale: needs x, y and z"}},
        {R"({"name": "A", "componets": []})", {"componets", "unknown"}},
        {R"({"name": "A", "template": "Nothing"})", {"no template", "Nothing"}},
        {R"({"name": "A", "template": "Card", "set": {"Front:Label.text": "x"}})", {"\"Front\" has no Label"}},
        {R"({"name": "A", "template": "Card", "set": {"Front:Picture.sprit": "x"}})", {"no field \"sprit\""}},
        {R"({"name": "A", "template": "Card", "set": {"Back:active": false}})", {"nothing is called \"Back\""}},
        {R"({"name": "A", "template": "Card", "components": [{"Card": {}}]})", {"has a Card already"}},
    };
    for (const auto& [object, faults] : cases) {
        // The faulty object becomes a child of Root beside the others, so messages name it as
        // "Root/A", and its reference "Part" finds the sibling "Root/Part".
        Write("scenes/Wrong", R"({"objects": [{"name": "Root", "children": [)" + parts + ", " + object + "]}]}");
        try {
            SceneManager::Load("Wrong");
            ADD_FAILURE() << "accepted " << object;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(),
                        AllOf(HasSubstr("scenes/Wrong.json"), HasSubstr(faults[0]), HasSubstr(faults.back())));
            // A missing template is excused from naming the object that asked for it.
            EXPECT_THAT(error.what(), testing::AnyOf(HasSubstr("(object \"Root/A\")"), HasSubstr("no template")))
                << object;
        }
        // A load that fails must leave the scene before it in place.
        EXPECT_EQ(SceneManager::ActiveScene().Name(), "Test");
    }
    // A template that contains itself has to end in an error, not in endless nesting.
    Write("templates/Endless", R"({"name": "Endless", "children": [{"template": "Endless"}]})");
    EXPECT_THROW(FindTemplate("Endless"), std::runtime_error);
}

TEST_F(SceneFileTest, LoadsScenesInPlaceOfOthersOrBesideThem) {
    Write("scenes/Menu", R"({"objects": [{"template": "Card"}, {"name": "Off", "active": false}]})");
    Write("scenes/Hole", R"({"objects": [{"name": "Flag"}]})");
    GameObject& systems = scene.AddObject("Systems");
    SceneManager::DontDestroyOnLoad(systems);
    // A Ref turns false when its object is destroyed, so it can be tested after the load, where a
    // plain pointer would dangle.
    const Ref<GameObject> old = &scene.AddObject("Old");

    const Scene& menu = SceneManager::Load("Menu");
    EXPECT_FALSE(old);
    EXPECT_TRUE(systems.ActiveInHierarchy());
    EXPECT_EQ(&SceneManager::ActiveScene(), &menu);
    EXPECT_FALSE(menu.RootObjects().at(1)->ActiveInHierarchy());
    EXPECT_THAT(FindObjectsOfType<Card>(), testing::SizeIs(1));

    // An additive scene comes beside the others and doesn't become the active one.
    Scene& hole = SceneManager::Load("Hole", LoadMode::Additive);
    EXPECT_EQ(SceneManager::Find("Hole"), &hole);
    EXPECT_EQ(&SceneManager::ActiveScene(), &menu);
    SceneManager::Unload(hole);
    EXPECT_EQ(SceneManager::Find("Hole"), nullptr);
    EXPECT_THROW(SceneManager::Load("Nowhere"), std::runtime_error);
}

TEST_F(SceneFileTest, ASceneMayReplaceItselfWhileItIsUpdated) {
    struct Leaver : Component {
        // A string this long keeps its text on the heap, so a memory checker notices if it is used
        // after the component was freed.
        std::string longText = "longer than fits into the string itself";
        void Update() override {
            SceneManager::Load("Hole");
            // Touches a member after the load: the scene may be replaced, but a component must
            // outlive its own running Update.
            longText += "; and the component still stands";
        }
    };
    Write("scenes/Hole", R"({"objects": [{"name": "Flag"}]})");
    scene.Add<Leaver>();
    scene.Add<Leaver>();
    scene.PlayFrames(2);
    EXPECT_EQ(SceneManager::ActiveScene().RootObjects().at(0)->Name(), "Flag");
}

TEST_F(SceneFileTest, LoadsALargeSceneOverSeveralFrames) {
    // The card brings one Picture, its child Front; with the 1500 trees that makes 1501.
    std::string objects = R"({"template": "Card"})";
    for (int i = 0; i < 1500; ++i) {
        objects += R"(, {"name": "Tree", "components": [{"Picture": {}}]})";
    }
    Write("scenes/Forest", R"({"objects": [)" + objects + "]}");
    const auto operation = SceneManager::LoadAsync("Forest", LoadMode::Additive);
    int completions = 0;
    operation->Completed.Add([&](SceneOperation&) { ++completions; });
    // Starts with 0, so the first frame already has to show progress.
    std::vector<float> progress{0};
    while (!operation->IsDone()) {
        // Until the operation is done nothing of the scene can be found, not even as inactive: it
        // appears as a whole.
        EXPECT_TRUE(FindObjectsOfType<Picture>(Inactive::Include).empty());
        scene.PlayFrame();
        EXPECT_GT(operation->Progress(), progress.back());
        progress.push_back(operation->Progress());
    }
    // More than four entries, the first 0 included, means at least four frames of work.
    EXPECT_GT(progress.size(), 4);
    EXPECT_EQ(progress.back(), 1);
    EXPECT_EQ(completions, 1);
    EXPECT_THAT(FindObjectsOfType<Picture>(), testing::SizeIs(1501));

    const auto unloading = SceneManager::UnloadAsync(*operation->LoadedScene());
    // A failed asynchronous load doesn't throw: it counts as done, keeps its message and leaves
    // one error with the scene, which is taken out here.
    const auto failing = SceneManager::LoadAsync("Nowhere");
    scene.PlayFrames(2);
    EXPECT_TRUE(unloading->IsDone() && failing->IsDone());
    EXPECT_EQ(operation->LoadedScene(), nullptr);
    EXPECT_THAT(failing->Error(), HasSubstr("Nowhere"));
    EXPECT_EQ(scene.TakeErrors().size(), 1);
}

}  // namespace
}  // namespace Pendra::Engine
