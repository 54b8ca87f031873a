#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Event.h"
#include "engine/ui/Image.h"

/// Lets the player take a photo or pick one, shows it, and finds the JPG quality at which it may be uploaded.
class UploadPhoto : public Component
{
    REGISTERED(UploadPhoto)

public:
    using LoadComplete = Action<Texture*>;
    using SpriteException = Action<>; ///< the phone could not be asked
    using CompressEventLua = Event<std::int32_t>;

    static constexpr const char* className = "com.manager.PhotoManager";

    Ref<CompressEventLua> CompressFunc =
        New<CompressEventLua>(); ///< the quality found; 0 when none is enough
    std::string pictureName;     ///< kept for scripts
    Ref<Image> img;              ///< shows the photo, if set

    std::int32_t RequestPermissions(); ///< 0 when the camera may be used; otherwise the player is asked
    /// Needs that permission; the player's answer does not open the camera by itself.
    void OpenCamera(LoadComplete func, const SpriteException& exception);
    void OpenAlbum(LoadComplete func, const SpriteException& exception);
    void OpenAlbumEditor(LoadComplete func, const SpriteException& exception); ///< lets the player cut it too

    /// The phone's answer: the photo's file.
    void GetImagePath(const std::string& imagePath);

    /// Lowers the quality from 75 until the file has no more than so many bytes.
    void CompressTexture(Ref<Texture> texture, std::int32_t limitI);
    /// Photos on their way are dropped too.
    void StopCompress() { StopAllRoutines(); }

protected:
    void OnDestroy() override;

private:
    void Open(const char* operation, const SpriteException& exception, const char* done);
    Ref<Routine> LoadImage(std::string address);
    Ref<Routine> compressJPG(Ref<Texture> texture, std::int32_t limitI);

    LoadComplete loadComplete;
};
