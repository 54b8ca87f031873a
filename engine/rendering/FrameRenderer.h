#pragma once

#include "engine/rendering/device/DrawList.h"

class RenderTexture;

/// Draws the frame: the cameras with all their hooks, then what lies over them.
class FrameRenderer
{
public:
    static void DrawFrame();
    /// One camera, now.
    static void DrawCamera(Camera& camera);

    /// Puts on the screen what one source adds.
    static void DrawOverlay(void (*add)(const View& view, DrawList& list));

    /// As if the program had just started.
    static void Reset();

private:
    static void EndFrame();
    static void DrawScene(const View& view, RenderTexture& target);
    static void DrawPicture(Camera& camera);
    /// What the camera's mirrors are to show.
    static void DrawReflections(const View& view);
    static void Submit(const View& view, RenderTexture& target, Material* sky, bool isOpaqueOnly = false);
    static void Collect(const View& view);
};
