/*
 * Frees a scene's root objects along with it, and hands out a fresh list of them in root order.
 */
#include "engine/Scene.h"

namespace Pendra::Engine {

Scene::~Scene() {
    for (Transform* root : roots) {
        delete &root->GameObject();
    }
}

std::vector<GameObject*> Scene::RootObjects() const {
    std::vector<GameObject*> objects;
    objects.reserve(roots.size());
    for (const Transform* root : roots) {
        objects.push_back(&root->GameObject());
    }
    return objects;
}

}  // namespace Pendra::Engine
