/*
 * Start loads the systems scene and the first stop's loader scene, ties up the button and
 * switches, and makes the first move itself through GoOn, which each click then repeats.
 */
#include "sandbox/SceneTour.h"

#include "core/audio/AudioSystem.h"
#include "core/settings/SettingsController.h"

namespace Pendra::RD {

using Puttwave::Settings::SettingsController;

void SceneTour::Start() {
    systems->Load(Engine::LoadMode::Additive);
    stops.front()->LoaderScene()->Load(Engine::LoadMode::Additive);  // at once, so that no empty screen is seen
    nextButton->OnClick.Add(this, &SceneTour::GoOn);
    const auto audio = Audio::AudioSystem::Instance();
    // The switch shows the opposite of muted: on means audible.
    musicSwitch->Initialize([](bool isOn) { SettingsController::Instance()->MusicOption().SetCurrentValue(isOn); }, {},
                            !audio->Music().IsMuted());
    soundSwitch->Initialize([](bool isOn) { SettingsController::Instance()->SoundOption().SetCurrentValue(isOn); }, {},
                            !audio->Sound().IsMuted());
    music->Play();
    GoOn();
}

void SceneTour::GoOn() {
    // The callback holds its own copy of the reference and does not touch the tour.
    stops[next++ % stops.size()]->LoadAsync([sound = arrivalSound] { sound->Play(); });
}

}  // namespace Pendra::RD
