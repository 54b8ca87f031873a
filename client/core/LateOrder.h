#pragma once

/// The late steps that build on each other, in this order. All others run between the entities and the rig.
namespace LateOrder
{
constexpr int c_entities =
    -1000; ///< moves everyone in the world, before those who look at them or follow them
constexpr int c_cameraRig = 100; ///< places the world camera, once everything that it follows has moved
constexpr int c_onCamera = 200;  ///< sits on the camera or reads its place, as head bars do
} // namespace LateOrder
