/*
 * Checks which addresses Device::OpenAddress hands on to the opener set by SetAddressOpener, and
 * that the opener's own answer comes back.
 */
#include "engine/input/Device.h"

#include <gtest/gtest.h>

#include <vector>

namespace Pendra::Engine {

TEST(Device, OpensNothingButWebAddresses) {
    std::vector<std::string> opened;
    Device::SetAddressOpener([&](const std::string& address) {
        opened.push_back(address);
        return address != "https://nowhere.example";
    });
    // Of these only the last reaches the opener, which turns it down itself. False alone doesn't
    // tell the two cases apart; the recorded list does.
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "tel:112", "/usr/bin/true", "", "http:/x",
                                " https://late.example", "https://nowhere.example"}) {
        EXPECT_FALSE(Device::OpenAddress(address)) << address;
    }
    EXPECT_TRUE(Device::OpenAddress("https://golf.example/terms?of=use"));
    // The opener refers to the local `opened`, so it is replaced before that list goes away.
    Device::SetAddressOpener({});
    EXPECT_EQ(opened, (std::vector<std::string>{"https://nowhere.example", "https://golf.example/terms?of=use"}));
}

}  // namespace Pendra::Engine
