#pragma once

/// The late steps that build on each other, in this order; all others run before them.
namespace LateOrder
{
constexpr int c_cameraRig = 100; ///< places the world camera, once everything that it follows has moved
constexpr int c_onCamera = 200;  ///< sits on the camera or reads its place
} // namespace LateOrder
