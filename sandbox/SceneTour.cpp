#include "sandbox/SceneTour.h"

namespace Pendra::RD {

void SceneTour::Start() {
    systems->Load(Engine::LoadMode::Additive);
    nextButton->OnClick.Add(this, &SceneTour::GoOn);
    music->Play();
    GoOn();
}

void SceneTour::GoOn() {
    stops[next++ % stops.size()]->LoadAsync([sound = arrivalSound] { sound->Play(); });
}

}  // namespace Pendra::RD
