#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

/// Has a skin drawn with a material that is loaded by name, and gives it its own back.
class XAvatarPartMaterial : public Counted
{
    REGISTERED(XAvatarPartMaterial)

public:
    /// The first skin of the object.
    void SetupGameObject(SceneObject* object);
    /// An empty name gives the loaded material back; the skin keeps its look until `ClearAll`.
    void SetMaterial(const std::string& assetName);
    void ClearAll();

private:
    void LoadMaterial();
    void OnLoadComplete(AssetManagement::AssetInternalLoader* loader);
    void ClearLoader();
    void ClearMaterial();

    std::string m_MatAssetName;
    Ref<SkinnedMeshRenderer> m_Renderer;
    Ref<AssetManagement::AssetInternalLoader> m_Loader;
    Ref<Material> m_MaterialOriginal;
    AssetManagement::HeldAsset<Material> m_MaterialNew;
};
