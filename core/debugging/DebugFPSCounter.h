// Shows how many frames are played in a second.
#pragma once

#include <deque>

#include "engine/GameObject.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Debugging {

class DebugFPSCounter : public Engine::Component {
public:
    float FrameRate() const;  // over the last frames

    bool IsVisible() const { return GameObject().ActiveSelf(); }
    void SetIsVisible(bool visible) { GameObject().SetActive(visible); }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"fpsText", &DebugFPSCounter::fpsText},
                                   Field{"frameCacheSize", &DebugFPSCounter::frameCacheSize}.Between(1, 10'000));
    }

private:
    void Update() override;

    Ref<Engine::TextWidget> fpsText;
    int frameCacheSize = 30;
    std::deque<float> cachedFrameTimes;  // seconds, the latest last
    float framesSum = 0;
};

}  // namespace Pendra::Debugging
