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

struct SoundDevice::Connection : Referable {
    ALCdevice* device;
    ALCcontext* context;

    Connection(ALCdevice* device, const ALCint* format)
        : device(device), context(device ? alcCreateContext(device, format) : nullptr) {}
    Connection(const Connection&) = delete;
    ~Connection() override {
        EndRefs();  // voices and buffers have nothing to give back any more
        if (alcGetCurrentContext() == context) alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }

    // Null where there is no sound card.
    static std::unique_ptr<Connection> ToSpeakers() {
        auto speakers = std::make_unique<Connection>(alcOpenDevice(nullptr), nullptr);
        return speakers->context ? std::move(speakers) : nullptr;
    }
    static std::unique_ptr<Connection> ToNobody();
};

SoundDevice::SoundDevice(SoundOutput output) {
    standIn.reset();
    if (current) throw std::logic_error("The game has a sound device already");
    if (output == SoundOutput::Speakers) {
        connection = Connection::ToSpeakers();
        if (!connection) Log("No sound card can be opened: the game plays silently");
    }
    isSilent = !connection;
    Use(connection ? std::move(connection) : Connection::ToNobody());
    current = this;
    Application::Stage(FrameStage::Sound).Add(this, &SoundDevice::PlayFrame);
    Application::PauseChanged().Add(this, &SoundDevice::PauseChanged);
    Application::FocusChanged().Add(this, &SoundDevice::FocusChanged);
}

SoundDevice::~SoundDevice() {
    EndRefs();
    current = nullptr;
}

SoundDevice& SoundDevice::Current() {
    if (!current) standIn = std::make_unique<SoundDevice>(SoundOutput::None);
    return *current;
}

const Referable& SoundDevice::Line() const {
    return *connection;
}

std::unique_ptr<SoundDevice::Connection> SoundDevice::Connection::ToNobody() {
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
    auto nobody = std::make_unique<Connection>(alcLoopbackOpenDeviceSOFT(nullptr), format);
    if (!nobody->context) throw std::runtime_error("The sound library can't be opened");
    return nobody;
}

void SoundDevice::Use(std::unique_ptr<Connection> next) {
    alcMakeContextCurrent(next->context);
    connection = std::move(next);
    alDistanceModel(AL_NONE);  // sources work out themselves how loud they are
    FocusChanged(Application::HasFocus());
}

// Who unplugs a headset, or restarts the system's sound, hears the game again as soon as there is a card.
void SoundDevice::LookForCard() {
    if (!isSilent) {
        ALCint isConnected = ALC_TRUE;
        alcGetIntegerv(connection->device, ALC_CONNECTED, 1, &isConnected);
        if (isConnected) return;
        Log("The sound card is gone: the game looks for another one");
        isSilent = isCardLost = true;
        secondsToNextLook = 0;
        Use(Connection::ToNobody());
    }
    if (!isCardLost) return;
    secondsToNextLook -= Clock::UnscaledDeltaTime();
    if (secondsToNextLook > 0) return;
    secondsToNextLook = 5;
    if (auto speakers = Connection::ToSpeakers()) {
        isSilent = isCardLost = false;
        Use(std::move(speakers));
    }
}

void SoundDevice::PlayFrame() {
    LookForCard();
    // A handler may switch sources on and off.
    const std::vector<AudioSource*> sources = AudioSource::AllEnabled();
    for (AudioSource* source : sources) source->Refresh();
    if (!isSilent) return;
    unplayed += static_cast<double>(Clock::UnscaledDeltaTime()) * AudioClip::rate;
    const auto count = static_cast<std::size_t>(unplayed);
    unplayed -= static_cast<double>(count);
    lastFrame.resize(count * 2);
    alcRenderSamplesSOFT(connection->device, lastFrame.data(), static_cast<ALCsizei>(count));
}

// A silent device stands still by itself, because no frames are played.
void SoundDevice::PauseChanged(bool isPaused) {
    if (isSilent) return;
    isPaused ? alcDevicePauseSOFT(connection->device) : alcDeviceResumeSOFT(connection->device);
}

// Who has turned to another program wants to hear that one; the game goes on meanwhile, and its music with it.
void SoundDevice::FocusChanged(bool hasFocus) {
    alListenerf(AL_GAIN, hasFocus ? 1.0f : 0.0f);
}

}  // namespace Pendra::Engine
