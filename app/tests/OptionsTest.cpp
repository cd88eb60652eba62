/*
 * Checks that Options::From reads a full command line, fills in what is left out and throws for
 * input it can't read.
 */
#include "app/Options.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

namespace Pendra::Puttwave {
namespace {

TEST(Options, AreReadFromTheCommandLine) {
    const Options options = Options::From(
        std::vector{"--scene", "Gallery", "--frames", "30", "--screenshot", "a.png", "--size", "1080x2340"});
    EXPECT_EQ(options.scene, "Gallery");
    EXPECT_EQ(options.frames, 30);
    EXPECT_EQ(options.screenshot, "a.png");
    EXPECT_EQ(options.size, (uint2{1080, 2340}));
    EXPECT_FALSE(Options::From({}).frames);
    // A screenshot alone asks for a single frame.
    EXPECT_EQ(Options::From(std::vector{"--screenshot", "a.png"}).frames, 1);
}

TEST(Options, RefusesWhatItDoesNotKnow) {
    // In order: an unknown name, a missing value, a number below 1, a number with a letter behind
    // it and a size without an x.
    for (const std::vector<const char*>& arguments :
         {std::vector{"--scen", "A"}, {"--scene"}, {"--frames", "0"}, {"--frames", "3x"}, {"--size", "1080"}}) {
        EXPECT_THROW(Options::From(arguments), std::invalid_argument);
    }
}

}  // namespace
}  // namespace Pendra::Puttwave
