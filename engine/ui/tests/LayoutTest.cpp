// Where rectangles end up.
#include <gmock/gmock-matchers.h>

#include "base/JsonRecords.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextWidget.h"
#include "engine/ui/tests/InterfaceScene.h"

namespace Pendra {

// Checks the places that anchors, margins, layout groups and moves made by code give to
// rectangles. Most tests build rectangles from JSON with FromFile() and compare PlaceOf(), their
// corners on the screen, with numbers worked out by hand. The scene's default screen has one pixel
// per canvas unit and y points up, so a top edge lies at 1920. Many checks read a place without
// playing a frame first, and so also demand that the layout is brought up to date when asked.
void PrintTo(const float2& v, std::ostream* out) {
    *out << '(' << v.x << ", " << v.y << ')';
}

namespace Engine {

// GoogleTest finds PrintTo through the namespace of the printed type, so it has to stay beside
// Rectangle's.
void PrintTo(const Rectangle& r, std::ostream* out) {
    *out << r.min.x << ", " << r.min.y << " to " << r.max.x << ", " << r.max.y;
}

// On the screen.
Rectangle PlaceOf(const RectTransform& rectangle) {
    return {rectangle.LocalToScreen(rectangle.Rect().min), rectangle.LocalToScreen(rectangle.Rect().max)};
}

// The fields are read while the object is inactive, so it becomes active with all of them in
// place. Strict reading and the thrown errors keep a misspelt case from passing unnoticed.
RectTransform& FromFile(InterfaceScene& scene, std::string_view json, RectTransform* parent = nullptr) {
    RectTransform& made = scene.AddRectangle(parent);
    made.GameObject().SetActive(false);
    ReadFields(JsonDocument(json, {.strict = true}).Root(), made);
    made.GameObject().SetActive(true);
    return made;
}

// Margins run left, top, right, bottom: 10, 20, 30, 40 leave x from 10 to 1050 and y from 40 to
// 1900. In the case with pivot [1, 0], the pivot lies at (0 + 100, 960), and the rectangle reaches
// 100 to the left and 50 up from it.
TEST(Layout, AnchorsSizeAndMarginPlaceARectangle) {
    InterfaceScene scene;
    const struct {
        const char* file;
        Rectangle expected;
    } cases[] = {
        {R"({})", {{0, 0}, {1080, 1920}}},
        {R"({"margin": [10, 20, 30, 40]})", {{10, 40}, {1050, 1900}}},
        {R"({"anchor": "Center", "size": [100, 50]})", {{490, 935}, {590, 985}}},
        {R"({"anchor": "TopRight", "size": [100, 50], "margin": 10})", {{970, 1860}, {1070, 1910}}},
        {R"({"anchor": "TopEdge", "size": [0, 50], "position": [0, -8]})", {{0, 1862}, {1080, 1912}}},
        {R"({"anchor": "Left", "pivot": [1, 0], "size": [100, 50], "position": [100, 0]})", {{0, 960}, {100, 1010}}},
        {R"({"anchor": {"min": [0, 0], "max": [0.5, 0.25]}})", {{0, 0}, {540, 480}}},
    };
    for (const auto& [file, expected] : cases) EXPECT_EQ(PlaceOf(FromFile(scene, file)), expected) << file;
}

TEST(Layout, ACanvasAlwaysHasRoomForItsReferenceSize) {
    const struct {
        uint2 screen;
        float2 units;
    } cases[] = {{{720, 1280}, {1080, 1920}}, {{1080, 2340}, {1080, 2340}}, {{1536, 2048}, {1440, 1920}}};
    for (const auto& [screen, units] : cases) {
        InterfaceScene scene(screen);
        EXPECT_NEAR(scene.canvas->Size().x, units.x, 0.01f);
        EXPECT_NEAR(scene.canvas->Size().y, units.y, 0.01f);
    }
}

TEST(Layout, TheSafeAreaFollowsTheScreen) {
    InterfaceScene scene;
    RectTransform& safe = scene.AddRectangle();
    safe.GameObject().AddComponent<SafeArea>();
    // The first pair is covered at the left and bottom, the second at the right and top, so 50 to
    // 1920 - 100 = 1820 remains.
    Screen::SetCovered({0, 50}, {0, 100});
    scene.Play();
    EXPECT_EQ(PlaceOf(safe), (Rectangle{{0, 50}, {1080, 1820}}));
    Screen::SetCovered({}, {});
    scene.Play();
    EXPECT_EQ(PlaceOf(safe), (Rectangle{{0, 0}, {1080, 1920}}));
}

// Of 500 units, padding takes 40, two gaps 20 and the set widths 50 + 60, which leaves 330. Shared
// 1 to 2, label gets 110 and field 60 + 220 = 280. The badge floats: it takes no share and no gap,
// and stands by its anchors at the row's corner, inside the padding.
TEST(Layout, ARowSharesItsWidthAmongThoseThatGrow) {
    InterfaceScene scene;
    RectTransform& row = FromFile(scene, R"({"anchor": "TopLeft", "size": [500, 100]})");
    row.GameObject().AddComponent<RowLayout>().SetSpacing(10);
    row.GetComponent<RowLayout>()->SetPadding({20, 0, 20, 0});
    RectTransform& icon = FromFile(scene, R"({"size": [50, 40]})", &row);
    RectTransform& label = FromFile(scene, R"({"grow": 1})", &row);
    RectTransform& field = FromFile(scene, R"({"size": [60, 0], "grow": 2})", &row);
    RectTransform& badge = FromFile(scene, R"({"anchor": "TopRight", "size": [30, 30], "floating": true})", &row);
    EXPECT_EQ(PlaceOf(icon), (Rectangle{{20, 1850}, {70, 1890}}));
    EXPECT_EQ(PlaceOf(label), (Rectangle{{80, 1820}, {190, 1920}}));
    EXPECT_EQ(PlaceOf(field), (Rectangle{{200, 1820}, {480, 1920}}));
    EXPECT_EQ(PlaceOf(badge), (Rectangle{{470, 1890}, {500, 1920}}));

    // An inactive child gives up its gap too: 460 - 10 - 110 = 340 go to the field, which becomes
    // 400 wide.
    label.GameObject().SetActive(false);
    EXPECT_EQ(PlaceOf(field), (Rectangle{{80, 1820}, {480, 1920}}));
    field.Transform().SetAsFirstSibling();
    EXPECT_EQ(PlaceOf(icon).min.x, 430);
}

// The width goes down and the height comes back up: the card's padding leaves the title 400 - 100
// = 300, the text wraps in that, and its lines of 48 set the heights of title, card and list.
// Asking the list for its height must settle all of this at once.
TEST(Layout, NestedSizesFollowTheTextInOneCall) {
    InterfaceScene scene;
    RectTransform& list = FromFile(scene, R"({"anchor": "Top", "size": [400, 0], "fit": "Height"})");
    list.GameObject().AddComponent<ColumnLayout>().SetPadding({0, 10, 0, 10});
    RectTransform& card = FromFile(scene, "{}", &list);
    card.GameObject().AddComponent<ColumnLayout>().SetPadding({50, 0, 50, 0});
    RectTransform& title = FromFile(scene, "{}", &card);
    auto& text = title.GameObject().AddComponent<TextWidget>();
    text.SetText("One");
    EXPECT_NEAR(list.Height(), 20 + 48, 0.01f);
    EXPECT_EQ(title.Width(), 300);

    text.SetText("One two three four five six seven eight nine");
    EXPECT_NEAR(list.Height(), 20 + 3 * 48, 0.01f) << "it wraps in the card's width";
    const float2 corner = PlaceOf(title).min;
    text.SetText("One");
    // The check below reads the object's own position, so the layout is brought up to date by hand
    // first. With two lines fewer, the lower edge rises by 2 * 48, and the pivot lies 24 above it.
    list.RebuildLayout();
    EXPECT_NEAR(title.Transform().Position().y, corner.y + 2 * 48 + 24, 0.01f) << "the objects have moved too";
}

// Three cells need 3 * 100 + 2 * 10 = 320 of the 350 units and a fourth wouldn't fit, so seven
// children make three rows. The spare 30 is split between both sides: the last child's middle lies
// at 15 + 50 = 65 and 2 * 110 + 50 = 270 down. At a width of 230, two columns make four rows.
TEST(Layout, AGridWrapsAndKeepsItsCells) {
    InterfaceScene scene;
    RectTransform& grid = FromFile(scene, R"({"anchor": "TopLeft", "size": [350, 0], "fit": "Height"})");
    auto& layout = grid.GameObject().AddComponent<GridLayout>();
    layout.SetSpacing(10);
    for (int i = 0; i < 7; ++i) scene.AddRectangle(&grid);
    EXPECT_EQ(grid.Height(), 3 * 100 + 2 * 10);
    const auto* last = grid.Transform().Child(6).GetComponent<RectTransform>();
    EXPECT_EQ(last->Size(), (float2{100, 100}));
    EXPECT_EQ(last->AnchoredPosition(), (float2{65, -270})) << "from the grid's upper left corner";
    grid.SetSize({230, 0});
    EXPECT_EQ(grid.Height(), 4 * 100 + 3 * 10);
}

TEST(Layout, AFrameInWhichNothingChangedPlacesNothing) {
    InterfaceScene scene;
    RectTransform& list = scene.AddRectangle();
    list.GameObject().AddComponent<ColumnLayout>();
    RectTransform& item = FromFile(scene, R"({"size": [0, 100]})", &list);
    RectTransform& mark = FromFile(scene, R"({"anchor": "Center", "size": [10, 10]})", &item);
    // This frame settles the first layout, so that the count taken next starts from rest.
    scene.Play();
    const std::int64_t before = RectTransform::PlacedCount();
    scene.Play();
    EXPECT_EQ(RectTransform::PlacedCount(), before);

    mark.SetAnchoredPosition({5, 5});
    scene.Play();
    EXPECT_EQ(RectTransform::PlacedCount(), before) << "a rectangle that only moves needs no layout";
    EXPECT_EQ(PlaceOf(mark).Center(), (float2{545, 1875}));
}

TEST(Layout, ARectangleKeepsTheMovesThatCodeMadeOnItsObject) {
    InterfaceScene scene;
    RectTransform& outer = FromFile(scene, R"({"anchor": "Center", "size": [400, 400]})");
    RectTransform& coin = FromFile(scene, R"({"anchor": "BottomLeft", "size": [10, 10]})", &outer);
    scene.Play();
    // The outer rectangle's lower left corner is at (340, 760), so the coin now lies 200 from it
    // both ways. Once outer has grown to 600 the corner is at (240, 660), and the same offset
    // leads to (440, 860).
    coin.Transform().SetPosition({540, 960, 0});
    EXPECT_EQ(coin.AnchoredPosition(), (float2{200, 200}));
    outer.SetSize({600, 600});
    EXPECT_EQ(coin.AnchoredPosition(), (float2{200, 200}));
    EXPECT_EQ(PlaceOf(coin).min, (float2{440, 860}));

    RectTransform& other = FromFile(scene, R"({"anchor": "BottomLeft", "size": [100, 100]})");
    scene.Play();
    // The new parent's corner is at (0, 0), so keeping the place on the screen means that the
    // offset from the anchors has to change.
    coin.Transform().SetParent(&other.Transform());
    scene.Play();
    EXPECT_EQ(PlaceOf(coin).min, (float2{440, 860})) << "also when it moves to another parent";

    coin.SetSize({20, 20});
    coin.SetAnchoredPosition({10, 10});
    coin.Transform().SetPosition({300, 300, 0});
    EXPECT_EQ(PlaceOf(coin).min, (float2{300, 300})) << "also before the layout caught up";
}

// A position given to Instantiate() wins over the one in the file. Without it, the copy keeps its
// offset and applies it to the new parent: the middle of 100 x 100 plus (7, 0) is (57, 50). No
// frame is played in between.
TEST(Layout, ACopyAppearsWhereItIsMade) {
    InterfaceScene scene;
    RectTransform& coin = FromFile(scene, R"({"anchor": "Center", "size": [10, 10], "position": [7, 0]})");
    RectTransform& other = FromFile(scene, R"({"anchor": "BottomLeft", "size": [100, 100]})");
    scene.Play();
    GameObject& flying = Instantiate(coin.GameObject(), float3{300, 400, 0}, quaternion{}, &other.Transform());
    EXPECT_EQ(PlaceOf(RectTransform::Of(flying)).Center(), (float2{300, 400}));
    GameObject& resting = Instantiate(coin.GameObject(), &other.Transform());
    EXPECT_EQ(PlaceOf(RectTransform::Of(resting)).Center(), (float2{57, 50})) << "without a place, by its anchors";
}

TEST(Layout, PointsLeadThroughACamerasCanvas) {
    InterfaceScene scene;
    Camera& camera = scene.Add<Camera>();
    // Moved and turned, so that points of the world and of the screen differ and a conversion that
    // mixes them up is noticed.
    camera.Transform().SetPosition({10, 5, -20});
    camera.Transform().SetEulerAngles({20, 50, 0});
    scene.canvas->SetMode(CanvasMode::Camera);
    scene.canvas->SetPlaneDistance(3);
    RectTransform& mark = FromFile(scene, R"({"anchor": "TopRight", "size": [100, 100]})");
    scene.Play();
    const float2 corner = mark.LocalToScreen(mark.Rect().max);
    EXPECT_NEAR(corner.x, 1080, 0.1f);
    EXPECT_NEAR(corner.y, 1920, 0.1f);
    const auto local = mark.ScreenToLocal({1030, 1870});
    // Ends the test here if there is no point, because the next line reads it.
    ASSERT_TRUE(local);
    EXPECT_NEAR(Distance(*local, mark.Rect().Center()), 0, 0.1f);
    EXPECT_TRUE(mark.ContainsScreenPoint({1000, 1900}));
    EXPECT_FALSE(mark.ContainsScreenPoint({900, 1900}));
}

}  // namespace Engine
}  // namespace Pendra
