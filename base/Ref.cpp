#include "base/Ref.h"

#include <deque>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace Pendra {
namespace {

using Life = std::atomic<std::uint64_t>;

// Objects may begin and end on any thread, such as a server that a test runs beside the game.
struct Lives {
    std::mutex mutex;
    std::deque<Life> all;
    std::vector<Life*> unused;
};

// Never destroyed: static objects may end after everything else.
Lives& AllLives() {
    static Lives& lives = *new Lives;
    return lives;
}

}  // namespace

constinit Referable::Life Referable::ended = 0;

void Referable::FailAsNull() {
    throw std::logic_error("A reference was used that is null or whose object is destroyed");
}

const Referable::Life& Referable::BeginLife() const {
    Lives& lives = AllLives();
    const std::lock_guard lock(lives.mutex);
    if (lives.unused.empty()) {
        life = &lives.all.emplace_back(0);
    } else {
        life = lives.unused.back();
        lives.unused.pop_back();
    }
    return *life;
}

void Referable::EndRefs() {
    if (life && life != &ended) {
        life->fetch_add(1, std::memory_order_relaxed);
        Lives& lives = AllLives();
        const std::lock_guard lock(lives.mutex);
        lives.unused.push_back(life);
    }
    life = &ended;
}

}  // namespace Pendra
