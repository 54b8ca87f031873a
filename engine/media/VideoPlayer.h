#pragma once

#include "engine/media/VideoClip.h"
#include "engine/rendering/camera/Camera.h"

class VideoStream;
class Voice;

/// Shows a video in a texture or behind all that a camera draws, stretched to fill, with its sound. Slow motion
/// does not touch it.
class VideoPlayer : public Component
{
    REGISTERED(VideoPlayer)

public:
    VideoPlayer();
    ~VideoPlayer() override;

    /// The source: what was set last of a clip and an address. An address is a path, "file://…" or "http://…".
    VideoClip* clip() const { return m_clip; }
    void setClip(Ref<VideoClip> clip);
    const std::string& address() const { return m_address; }
    void setAddress(std::string address);

    Ref<RenderTexture> targetTexture;
    Camera* targetCamera() const { return m_camera; }
    void setTargetCamera(Ref<Camera> camera);
    /// The picture that is shown, whatever the target; none before the first.
    Texture* picture() const { return m_picture; }

    bool loop = false;
    bool dropsFrames = true; ///< else every picture is shown, and the video lasts longer when frames do
    /// Starts whenever it is enabled and gets a source.
    bool playOnActivation = true;
    float Volume(int track) const;
    void SetVolume(int track, float volume);

    /// Without a source, or on an inactive object, nothing happens.
    void Prepare();
    /// Prepares first, if need be. Goes on after a pause, begins anew after the end.
    void Play();
    void Pause();
    /// Also hides the picture from the camera and frees what the video took.
    void Stop();

    bool isPrepared() const { return m_isPrepared; }
    /// From `Play` on, until it is paused or over.
    bool playing() const { return m_isPlaying; }
    double time() const { return m_time; }
    double length() const;
    int width() const;
    int height() const;

    Action<VideoPlayer*> onPrepared;
    Action<VideoPlayer*> onStarted;
    Action<VideoPlayer*> onEndReached; ///< at the end of each pass
    Action<VideoPlayer*, std::string> onError;

    /// For tests: ends the video with an error at the next frame's start.
    void InjectError(std::string message) { m_injectedError = std::move(message); }

    /// For the frame.
    static void AdvanceAll(double seconds);
    static void ShowAll();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ChangeSource();
    void Close();
    void Hide();
    void Fail(const std::string& message);
    void Advance(double seconds);
    void TakePictures();
    void Show();

    Ref<VideoClip> m_clip;
    std::string m_address;
    Ref<Camera> m_camera;
    Ref<Texture> m_picture;
    std::map<int, float> m_volumes; ///< where they are not 1
    std::shared_ptr<VideoStream> m_stream;
    std::vector<std::unique_ptr<Voice>> m_voices; ///< of each track
    Ref<RenderTexture> m_shownIn;                 ///< has the newest picture
    std::string m_injectedError;
    double m_time = 0;
    bool m_isPrepared = false;
    bool m_isPlaying = false;
    bool m_hasStarted = false;
    bool m_isOver = false;
};
