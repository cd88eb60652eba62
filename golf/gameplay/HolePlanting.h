// Plants woods on a hole, and stakes along the edge of its play area.
#pragma once

#include "golf/gameplay/HoleTerrain.h"

namespace Pendra::Puttwave {

// Where the brush of a wood passes, plants stand about so many metres apart, but only in the rough.
struct Wood {
    std::vector<Ref<Engine::GameObject>> plants;
    std::vector<BrushPoint> along;
    float spacing = 5;
    float margin = 1.5f;                     // metres that they keep from other ground
    float smallest = 0.8f, largest = 1.25f;  // times the plant's own size

    static constexpr auto Fields() {
        return FieldsOf(Field{"plants", &Wood::plants}.Required(), Field{"along", &Wood::along}.Required(),
                        Field{"spacing", &Wood::spacing}.Between(0.2, 100), Field{"margin", &Wood::margin},
                        Field{"smallest", &Wood::smallest}, Field{"largest", &Wood::largest});
    }
};

class HolePlanting : public Engine::Component {
public:
    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"terrain", &HolePlanting::terrain}.Required(),
                                   Field{"woods", &HolePlanting::woods}, Field{"stake", &HolePlanting::stake},
                                   Field{"stakeSpacing", &HolePlanting::stakeSpacing}.Between(1, 1000));
    }

private:
    void Awake() override;
    void Plant(const Wood& wood, std::uint32_t number);
    void SetStakes();

    Ref<HoleTerrain> terrain;
    std::vector<Wood> woods;
    Ref<Engine::GameObject> stake;
    float stakeSpacing = 12;  // metres
};

}  // namespace Pendra::Puttwave
