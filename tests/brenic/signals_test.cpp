#include "brenic/signals.hpp"

#include <csignal>
#include <gtest/gtest.h>

namespace brenic {

TEST(Signals, AskFirstThenKill) {
    signals::listen();
    std::raise(SIGPIPE);
    EXPECT_FALSE(signals::asked_to_end());
    std::raise(SIGTERM);
    EXPECT_TRUE(signals::asked_to_end());
    EXPECT_EXIT(std::raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
}

}  // namespace brenic
