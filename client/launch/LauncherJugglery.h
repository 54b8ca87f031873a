#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class Camera;
class Image;

/// Shows the configured start pictures one after another, on a canvas and with a camera of its own.
class LauncherJugglery : public Component
{
    REGISTERED(LauncherJugglery)

public:
    static inline State<Action<>> ContinueFun; ///< called once the last picture has been shown

    static void Open();
    /// Also in the middle of the show; then nothing is called.
    static void Destroy();

    void StartJugglery();

protected:
    void OnDestroy() override;

private:
    Ref<Routine> Show();
    Ref<Routine> ShowPictures();
    void MakeCanvas();
    Image* AddImage(const char* name);

    static inline State<Ref<LauncherJugglery>> m_Jugglery;

    Ref<Camera> m_camera;
    Ref<Image> m_image;
    Ref<Image> m_imagePre; ///< above it: the previous picture
};
