#pragma once

class Camera;
class RenderTexture;

/// Interface of components on a camera's object: called before and after the camera renders, while the
/// component is enabled. Afterwards in reverse order, so that each can restore what it changed. Hooks may
/// change or destroy anything, even their camera.
class CameraHook
{
public:
    virtual ~CameraHook() = default;
    virtual void BeforeRender() {}
    virtual void AfterRender() {}
};

/// Interface of components on a camera's object that post-process its image. They run in the order of the
/// components, each with the result of the one before.
class ImageHook
{
public:
    virtual ~ImageHook() = default;
    /// `destination` is null for the screen. If nothing is drawn there, it gets a copy of the source.
    virtual void RenderImage(RenderTexture& source, RenderTexture* destination) = 0;
};

/// Interface of components on any object that draw lines into the finished image of each camera.
class CameraRenderedHook
{
public:
    CameraRenderedHook();
    CameraRenderedHook(const CameraRenderedHook&) = delete;
    virtual ~CameraRenderedHook();
    virtual void OnCameraRendered(Camera& camera) = 0;
};
