/*
 * Puts a material loaded by name on the first skin of an object and restores the skin's own in
 * ClearAll. Skin and material may come in either order: whichever arrives second, SetupGameObject
 * or OnLoadComplete, brings them together.
 */
#include "client/avatar/looks/XAvatarPartMaterial.h"

#include "client/assets/AssetUtility.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(XAvatarPartMaterial, Counted) {}

void XAvatarPartMaterial::SetupGameObject(SceneObject* object)
{
    m_Renderer = object ? object->GetComponentInChildren<SkinnedMeshRenderer>() : nullptr;
    // Read before the loaded material goes on, as this is what ClearAll puts back.
    m_MaterialOriginal = m_Renderer ? m_Renderer->sharedMaterial() : nullptr;
    if (m_Renderer && m_MaterialNew)
        m_Renderer->setSharedMaterial(m_MaterialNew.get());
}

void XAvatarPartMaterial::SetMaterial(const std::string& assetName)
{
    // ClearMaterial empties the stored name too, so the comparison below ends the call and nothing
    // is loaded.
    if (assetName.empty())
        ClearMaterial();
    if (m_MatAssetName == assetName)
        return;
    m_MatAssetName = assetName;
    LoadMaterial();
}

void XAvatarPartMaterial::LoadMaterial()
{
    ClearLoader();
    m_Loader = AssetUtility::LoadAsset<Material>(m_MatAssetName);
    if (m_Loader)
        m_Loader->onComplete.Add(this, &XAvatarPartMaterial::OnLoadComplete);
}

void XAvatarPartMaterial::OnLoadComplete(AssetInternalLoader* loader)
{
    ClearLoader();
    const auto loaded = HeldAsset<Material>::Of(*loader);
    // After a failed load the skin keeps the material it has.
    if (!loaded)
        return;
    m_MaterialNew = loaded;
    if (m_Renderer)
        m_Renderer->setSharedMaterial(m_MaterialNew.get());
}

// The callback is removed so that a load for an earlier name cannot replace the material of a
// later one.
void XAvatarPartMaterial::ClearLoader()
{
    if (const Ref<AssetInternalLoader> loader = std::exchange(m_Loader, nullptr))
        loader->onComplete.Remove(this, &XAvatarPartMaterial::OnLoadComplete);
}

void XAvatarPartMaterial::ClearMaterial()
{
    m_MatAssetName.clear();
    m_MaterialNew = nullptr;
}

void XAvatarPartMaterial::ClearAll()
{
    ClearLoader();
    ClearMaterial();
    if (m_Renderer && m_MaterialOriginal)
        m_Renderer->setSharedMaterial(m_MaterialOriginal);
    m_Renderer = nullptr;
    m_MaterialOriginal = nullptr;
}
