#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"
#include "engine/rendering/textures/Sprite.h"

/// Pictures that leave or enter the game: captures of the screen, a folder of saved pictures, those that the player
/// chooses in the album, and those that go there. Names of saved pictures come from players; they may lead into
/// folders inside that one, but never out of it.
class ImageExtensionUtil : public Component
{
    REGISTERED(ImageExtensionUtil)

public:
    using SpriteAction = Action<std::string, Sprite*>;

    static constexpr const char* PhotographFolder = "/PhotographFolder/";
    static std::string PhotographsPath();

    static ImageExtensionUtil* instance(); ///< made on first use; lives for the whole run
    /// Hears from the SDK what the player has chosen in the album.
    void RegisterHandler();

    // The screen.

    Ref<Texture> curCapturer;                    ///< the last capture
    Action<std::string /*name*/> onCaptureEvent; ///< a capture is there
    void ApplyScreenCapturer(const std::string& name);
    Ref<Sprite> GetScreenCapturer() const;
    void CacheScreenCapturer(const std::string& name); ///< saves it as PNG
    void SetCompressTexture2D(const std::string& fileName);
    void DestroyCapturer();
    void ClearCapturer();
    /// The whole screen, for the frame's end.
    static Ref<Texture> ReadScreen();

    // Saved pictures.

    void CacheCompressTexture2D(const std::string& fileName, Ref<Texture> texture); ///< as JPG
    std::string GetImagePath(const std::string& name) const;
    std::string GetExsitImagePath(const std::string& name) const; ///< empty when there is none
    /// Loads a picture once. Whoever asks while it loads, or after that failed, hears nothing.
    void StartLoadQuaueImage(const std::string& name, SpriteAction action);

    // Smaller copies.

    static Ref<Texture> CutTexture2D(Ref<Texture> texture, float ratio = 0.5f);
    Ref<Texture> ScaleTextureCutOut(const Texture& texture) const; ///< 128 x 128

    // The device's album.

    void GetTakePhotoImage(Action<Texture*> callback); ///< opens it
    void OpenCamera(Action<Texture*> callback) { m_PictureCallLua = std::move(callback); }
    void OnOpenTakePhotosHandler(std::string path);
    void LoadProtoImageIOS(const std::string& text); ///< the picture itself, in Base64
    std::int32_t RequestPermission(); ///< 0 when pictures may be saved there; otherwise the player is asked
    void OnLoadSaveImage(const Texture& texture, const std::string& fileName);

protected:
    void OnDestroy() override;

private:
    /// A saved picture that was asked for.
    struct LoadQuaueImage
    {
        std::string name;
        std::string url;
        SpriteAction SpriteCallLua;
        Ref<Texture> texture2D; ///< none until it is loaded
    };

    Ref<Routine> Capture(std::string name);
    Ref<Routine> WriteFile(std::string path, Ref<Texture> texture, bool isPng);
    Ref<Routine> LoadImage(std::shared_ptr<LoadQuaueImage> image);
    Ref<Routine> LoadPicked(std::string address);

    static inline State<Ref<ImageExtensionUtil>> m_instance;

    std::unordered_map<std::string, std::shared_ptr<LoadQuaueImage>> m_CacheLoadQuaue2Dict;
    Action<Texture*> m_PictureCallLua; ///< waits for the next one from the album
};
