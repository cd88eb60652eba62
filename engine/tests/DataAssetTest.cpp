/*
 * Writes JSON files into a folder of the test's own, loads them by name as data assets and checks
 * sharing, class names and error texts. The fixture registers Surface and Sound and points Content
 * at that folder, so a test writes files below data/ before it asks DataAssets for a name. The
 * content folder and the loaded assets are global state, which the destructor resets for the next
 * test.
 */
#include "engine/DataAsset.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/Content.h"
#include "engine/DataAssetFiles.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Engine {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::ThrowsMessage;

struct Surface : DataAsset {
    float bounciness = 0.5f;
    Ref<Surface> neighbour;
    std::vector<Ref<const DataAsset>> others;

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"bounciness", &Surface::bounciness}, Field{"neighbour", &Surface::neighbour},
                                   Field{"others", &Surface::others});
    }
};

struct Sound : DataAsset {
    static constexpr auto Fields() { return FieldsOf<DataAsset>(); }
};

namespace Other {
// Differs from the Sound above by its namespace alone.
struct Sound : DataAsset {
    static constexpr auto Fields() { return FieldsOf<DataAsset>(); }
};
}  // namespace Other

struct DataAssetTest : testing::Test {
    DataAssetTest() {
        RegisterDataAssets<Surface, Sound>();
        Content::SetFolder(folder.Path());
    }
    ~DataAssetTest() override {
        Content::SetFolder("");
        DataAssets::Clear();
    }

    TestFolder folder;
};

TEST_F(DataAssetTest, IsSharedByEverybodyWhoNamesIt) {
    // Grass and Sand name each other, so loading has to cope with a cycle. The subfolder course/
    // is no part of Sand's name, and null and "" are accepted as entries of a list.
    folder.Write("data/Grass.json", R"({"Surface": {"neighbour": "Sand", "others": ["Steps", null, ""]}})");
    folder.Write("data/course/Sand.json", R"({"Surface": {"bounciness": 0.1, "neighbour": "Grass"}})");
    folder.Write("data/Steps.json", R"({"Sound": {}})");

    const Ref<Surface> grass = &DataAssets::Get<Surface>("Grass");
    EXPECT_EQ(grass->Name(), "Grass");
    EXPECT_EQ(grass->bounciness, 0.5f);
    EXPECT_EQ(grass->neighbour->bounciness, 0.1f);
    EXPECT_EQ(grass->neighbour->neighbour, grass);
    EXPECT_EQ(grass->others[0], &DataAssets::Get<Sound>("Steps"));
    EXPECT_EQ(ToJson(grass), "\"Grass\"");

    // Clearing ends the assets even while a Ref names them; the Ref then equals null instead of
    // dangling.
    DataAssets::Clear();
    EXPECT_EQ(grass, nullptr);
}

TEST_F(DataAssetTest, NoTwoClassesHaveOneName) {
    // The fixture has registered this same class already, and doing so again is no error.
    RegisterDataAssets<Sound>();
    EXPECT_THROW(RegisterDataAssets<Other::Sound>(), std::logic_error);
}

TEST_F(DataAssetTest, ErrorsTellTheFileAndTheFault) {
    folder.Write("data/Typo.json", R"({"Surface": {"bouncines": 1}})");
    folder.Write("data/Class.json", R"({"Surfaces": {}})");
    folder.Write("data/Steps.json", R"({"Sound": {}})");
    folder.Write("data/Wrong.json", R"({"Surface": {"neighbour": "Steps"}})");
    // Steps at index 0 is found and Nowhere at index 1 is not, hence others[1] in the expected
    // place.
    folder.Write("data/Missing.json", R"({"Surface": {"others": ["Steps", "Nowhere"]}})");
    for (const auto& [name, place, fault] : std::vector<std::tuple<const char*, const char*, const char*>>{
             {"Typo", "Typo.json: Surface.bouncines", "unknown"},
             {"Class", "Class.json: Surfaces", "no known class"},
             {"Wrong", "Wrong.json: Surface.neighbour", "Steps is no Surface"},
             {"Missing", "Missing.json: Surface.others[1]", "no data asset \"Nowhere\""},
             {"Nowhere", "", "no data asset \"Nowhere\""},
         }) {
        // A failed load must not leave a half-read asset behind that a second request would get
        // without an error.
        for (int attempt = 0; attempt < 2; ++attempt) {
            EXPECT_THAT([name = name] { DataAssets::GetAny(name); },
                        ThrowsMessage<std::runtime_error>(AllOf(HasSubstr(place), HasSubstr(fault))));
        }
    }
}

}  // namespace
}  // namespace Pendra::Engine
