#pragma once

#include "engine/media/VideoClip.h"
#include "engine/rendering/camera/Camera.h"

class VideoStream;
class Voice;

/// Plays a video with its sound, in a texture or behind the picture of a camera, stretched to fill. Ignores
/// the time scale.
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
    /// Current video frame, whatever the target; null before the first.
    Texture* picture() const { return m_picture; }

    bool loop = false;
    bool dropsFrames = true; ///< false: shows every frame, and the video lasts longer when the game is slow
    /// Starts whenever it is enabled, and when it gets a source.
    bool playOnActivation = true;
    float Volume(int track) const;
    void SetVolume(int track, float volume);

    /// Opens the video. Without a source, or on an inactive object, nothing happens.
    void Prepare();
    /// Prepares first if necessary. Continues after a pause, restarts after the end.
    void Play();
    void Pause();
    /// Also removes the picture from the camera and frees the video's memory.
    void Stop();

    bool isPrepared() const { return m_isPrepared; }
    /// True from `Play` until it is paused or has ended.
    bool playing() const { return m_isPlaying; }
    double time() const { return m_time - m_start; }
    double length() const;
    int width() const;
    int height() const;

    Action<VideoPlayer*> onPrepared;
    Action<VideoPlayer*> onStarted;
    Action<VideoPlayer*> onEndReached; ///< at the end of each loop
    Action<VideoPlayer* /*player*/, std::string /*message*/> onError;

    /// For tests: ends the video with an error at the start of the next frame.
    void InjectError(std::string message) { m_injectedError = std::move(message); }

    /// Called once a frame.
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
    std::map<int, float> m_volumes; ///< by track, where they are not 1
    std::shared_ptr<VideoStream> m_stream;
    std::vector<std::unique_ptr<Voice>> m_voices; ///< one per track
    Ref<RenderTexture> m_shownIn;                 ///< target that shows the latest frame
    std::string m_injectedError;
    double m_time = 0;  ///< over all loops, as the stream's
    double m_start = 0; ///< of this loop
    bool m_isPrepared = false;
    bool m_isPlaying = false;
    bool m_hasStarted = false;
    bool m_isOver = false;
};
