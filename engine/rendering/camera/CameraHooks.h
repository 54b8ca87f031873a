#pragma once

class Camera;
class RenderTexture;

/// For components on a camera's object: called around each picture that this camera draws, while the component
/// is enabled. Afterwards in reverse order, so that each can put back what it found. Hooks may change or end
/// anything, their camera too.
class CameraHook
{
public:
    virtual ~CameraHook() = default;
    virtual void BeforeRender() {}
    virtual void AfterRender() {}
};

/// For components on a camera's object that rework its finished picture. They run in the order of the
/// components, each on what the one before gave.
class ImageHook
{
public:
    virtual ~ImageHook() = default;
    /// `destination` is none for the screen. When nothing is drawn there, it gets the source as it is.
    virtual void RenderImage(RenderTexture& source, RenderTexture* destination) = 0;
};

/// For components anywhere that draw lines into each camera's picture once it is finished.
class CameraRenderedHook
{
public:
    CameraRenderedHook();
    CameraRenderedHook(const CameraRenderedHook&) = delete;
    virtual ~CameraRenderedHook();
    virtual void OnCameraRendered(Camera& camera) = 0;
};
