#include "engine/sound/SoundDevice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <memory>
#include <stdexcept>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioSource.h"

namespace Pendra::Engine {
namespace {

SoundDevice* current = nullptr;
std::unique_ptr<SoundDevice> standIn;  // while the game has not opened one

}  // namespace

struct SoundDevice::Handles {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
};

SoundDevice::SoundDevice(SoundOutput output) : handles(std::make_unique<Handles>()) {
    standIn.reset();
    if (current) throw std::logic_error("The game has a sound device already");
    if (output == SoundOutput::None || !OpenSpeakers()) OpenSilently();
    alcMakeContextCurrent(handles->context);
    alDistanceModel(AL_NONE);  // sources work out themselves how loud they are
    current = this;
    Application::Stage(FrameStage::Sound).Add(this, &SoundDevice::PlayFrame);
    Application::PauseChanged().Add(this, &SoundDevice::PauseChanged);
    Application::FocusChanged().Add(this, &SoundDevice::FocusChanged);
    FocusChanged(Application::HasFocus());
}

SoundDevice::~SoundDevice() {
    EndRefs();  // voices and buffers have nothing to give back any more
    current = nullptr;
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(handles->context);
    alcCloseDevice(handles->device);
}

SoundDevice& SoundDevice::Current() {
    if (!current) standIn = std::make_unique<SoundDevice>(SoundOutput::None);
    return *current;
}

bool SoundDevice::OpenSpeakers() {
    handles->device = alcOpenDevice(nullptr);
    handles->context = handles->device ? alcCreateContext(handles->device, nullptr) : nullptr;
    if (handles->context) return true;
    if (handles->device) alcCloseDevice(handles->device);
    Log("No sound card can be opened: the game plays silently");
    return false;
}

void SoundDevice::OpenSilently() {
    isSilent = true;
    handles->device = alcLoopbackOpenDeviceSOFT(nullptr);
    const ALCint format[] = {
        ALC_FORMAT_CHANNELS_SOFT,
        ALC_STEREO_SOFT,
        ALC_FORMAT_TYPE_SOFT,
        ALC_FLOAT_SOFT,
        ALC_FREQUENCY,
        AudioClip::rate,
        ALC_HRTF_SOFT,
        ALC_FALSE,
        0,
    };
    handles->context = handles->device ? alcCreateContext(handles->device, format) : nullptr;
    if (!handles->context) throw std::runtime_error("The sound library can't be opened");
}

void SoundDevice::PlayFrame() {
    // A handler may switch sources on and off.
    const std::vector<AudioSource*> sources = AudioSource::AllEnabled();
    for (AudioSource* source : sources) source->Refresh();
    if (!isSilent) return;
    unplayed += static_cast<double>(Clock::UnscaledDeltaTime()) * AudioClip::rate;
    const auto count = static_cast<std::size_t>(unplayed);
    unplayed -= static_cast<double>(count);
    lastFrame.resize(count * 2);
    alcRenderSamplesSOFT(handles->device, lastFrame.data(), static_cast<ALCsizei>(count));
}

// A silent device stands still by itself, because no frames are played.
void SoundDevice::PauseChanged(bool isPaused) {
    if (isSilent) return;
    isPaused ? alcDevicePauseSOFT(handles->device) : alcDeviceResumeSOFT(handles->device);
}

// Who has turned to another program wants to hear that one; the game goes on meanwhile, and its music with it.
void SoundDevice::FocusChanged(bool hasFocus) {
    alListenerf(AL_GAIN, hasFocus ? 1.0f : 0.0f);
}

}  // namespace Pendra::Engine
