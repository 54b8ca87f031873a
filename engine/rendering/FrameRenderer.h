#pragma once

#include "engine/rendering/device/DrawList.h"

class RenderTexture;

/// Draws a frame: all cameras with their hooks, then the overlay.
class FrameRenderer
{
public:
    static void DrawFrame();
    /// Renders one camera now.
    static void DrawCamera(Camera& camera);

    /// Draws a single source over the screen.
    static void DrawOverlay(void (*add)(const View& view, DrawList& list));

    /// Returns to the state at program start.
    static void Reset();

private:
    static void EndFrame();
    static void DrawScene(const View& view, RenderTexture& target);
    static void DrawPicture(Camera& camera);
    /// Renders planar reflections and refractions for a view.
    static void DrawReflections(const View& view);
    static void Submit(const View& view, RenderTexture& target, Material* sky, bool isOpaqueOnly = false);
    static void Collect(const View& view);
};
