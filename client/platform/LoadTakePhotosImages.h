#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/Component.h"
#include "engine/rendering/textures/Sprite.h"

class GameSdkProxy;

/// Loads saved pictures by their names, such as the portraits of several players, and what the player chooses in the
/// album.
class LoadTakePhotosImages : public Component
{
    REGISTERED(LoadTakePhotosImages)

public:
    /// The table's values are names of saved pictures. Only the first call does anything, and a choice in the album
    /// ends it.
    void StartLoadTakePhotImages(const LuaTable& table);
    /// A new sprite each time; none for a picture that is not loaded.
    Ref<Sprite> GetTextureByPhotoName(const std::string& name) const;

    Action<Sprite*> onTakePhotosComplete; ///< a picture was chosen in the album

protected:
    void Start() override;
    void OnDestroy() override;

private:
    struct TakePhotosImage
    {
        std::string url;
        std::string photosName;
    };

    Ref<Routine> LoadNamed(std::vector<TakePhotosImage> images);
    void OnPicked(std::string path);
    Ref<Routine> LoadPicked(std::string path);

    bool m_loadTakeImgFlag = false;
    std::unordered_map<std::string, Ref<Texture>> m_CacheTextDict2Type;  ///< by name
    std::unordered_map<std::string, Ref<Sprite>> m_CacheUri2KeyTypeDict; ///< chosen ones by their path
    Ref<GameSdkProxy> m_bridge;
};
