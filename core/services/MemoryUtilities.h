// Whether the device has memory to spare, and the notice that it runs out.
#pragma once

#include "engine/Application.h"

namespace Pendra::Puttwave::Utilities {

class MemoryUtilities {
public:
    // In megabytes.
    static int MinNeededMemory() { return minNeededMemory; }
    static void SetMinNeededMemory(int megabytes) { minNeededMemory = megabytes; }
    static bool DeviceHasEnoughMemory() { return Engine::Application::SystemMemoryMegabytes() >= minNeededMemory; }

    static Event<>& OnLowMemory() { return Engine::Application::LowMemory(); }
    // For developers: as if the device had warned.
    static void SimulateLowMemoryWarning() { Engine::Application::ReportLowMemory(); }

private:
    static inline int minNeededMemory = 1500;
};

}  // namespace Pendra::Puttwave::Utilities
