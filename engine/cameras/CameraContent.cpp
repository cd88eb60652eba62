/*
 * Hands the concrete camera components to the registry in a single call; CameraFollow is left out
 * because it is abstract and no object can be made of it.
 */
#include "engine/cameras/CameraContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/cameras/CameraAim.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/CameraFollow.h"
#include "engine/cameras/CameraPath.h"
#include "engine/cameras/TargetGroup.h"

namespace Pendra::Engine {

void RegisterCameraContent() {
    ComponentRegistry::Register<CameraAim, CameraBrain, CameraPath, FramingFollow, OffsetFollow, PathFollow,
                                TargetGroup, VirtualCamera>();
}

}  // namespace Pendra::Engine
