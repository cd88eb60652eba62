// Shows one of several levels of detail, by how large the object is on the screen.
#pragma once

#include "engine/ListedComponent.h"
#include "engine/rendering/Renderer.h"

namespace Pendra::Engine {

class DetailGroup : public ListedComponent<DetailGroup> {
public:
    struct Level {
        float screenHeight = 0;  // the share of the view's height down to which it is shown
        std::vector<Ref<Renderer>> renderers;

        static constexpr auto Fields() {
            return FieldsOf(Field{"screenHeight", &Level::screenHeight}.Between(0, 1),
                            Field{"renderers", &Level::renderers});
        }
    };

    // The most detailed first; below the last one's height nothing is shown.
    const std::vector<Level>& Levels() const { return levels; }
    void SetLevels(std::vector<Level> value) { levels = std::move(value); }
    // The level for a view, or the number of levels where the object is too small to be seen.
    std::size_t LevelFor(const View& view) const;

    // Hides the renderers of all other levels from the view that is drawn next.
    static void ChooseAll(const View& view);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"size", &DetailGroup::size}.Between(0, 1e6),
                                   Field{"levels", &DetailGroup::levels});
    }

private:
    void OnDisable() override;
    void Show(std::size_t shown);

    float size = 1;  // metres from bottom to top, at scale 1
    std::vector<Level> levels;
};

}  // namespace Pendra::Engine
