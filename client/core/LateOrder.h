#pragma once

/// Execution order of LateUpdate for components that depend on each other. All others run in between.
namespace LateOrder
{
constexpr int c_entities = -1000; ///< moves all entities, before the components that follow them
constexpr int c_cameraRig = 100;  ///< places the world camera, after everything that it follows
constexpr int c_onCamera = 200;   ///< components that read the camera's position, such as head bars
} // namespace LateOrder
