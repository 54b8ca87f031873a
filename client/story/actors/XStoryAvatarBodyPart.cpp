/*
 * Puts separate body, hair and face skins on one skeleton. Loading places the model first; then
 * each template is compared with what its slot wears, its skin is chosen and bound to the model's
 * bones, and the character is told if the part's assets are complete. The remembered names and
 * renderers belong to one model and are reset together when it changes.
 */
#include "client/story/actors/XStoryAvatarBodyPart.h"

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/core/XSInterface.h"
#include "client/story/actors/XStoryAvatarNew.h"
#include "engine/objects/Register.h"

REGISTER(XStoryAvatarBodyPart, XStoryAvatarPartNew)
{
    using P = XStoryAvatarBodyPart;
    c.Field<&P::bodyAssetPrefab>("bodyAssetPrefab", Marks::ReadWrite);
    c.Field<&P::hairAssetPrefab>("hairAssetPrefab", Marks::ReadWrite);
    c.Field<&P::faceAssetPrefab>("faceAssetPrefab", Marks::ReadWrite);
}

void XStoryAvatarBodyPart::LoadAsset()
{
    LoadModel();
    if (transform())
        LoadSkinModel();
}

// LoadModel calls this before the skins are worn. With the names empty, Wear takes all three
// templates again even if they have not changed.
void XStoryAvatarBodyPart::ModelChanged()
{
    XStoryAvatarPartNew::ModelChanged();
    m_BodyAssetName.clear(); // the new model wears nothing yet
    m_HairAssetName.clear();
    m_FaceAssetName.clear();
}

void XStoryAvatarBodyPart::LoadSkinModel()
{
    Wear("skin_body", bodyAssetPrefab, m_BodyAssetName, m_bodyRenderer);
    Wear("skin_hair", hairAssetPrefab, m_HairAssetName, m_hairRenderer);
    Wear("skin_face", faceAssetPrefab, m_FaceAssetName, m_faceRenderer);
}

void XStoryAvatarBodyPart::Wear(const char* slot, const SceneObject* from, std::string& worn,
                                Ref<SkinnedMeshRenderer>& renderer)
{
    if (!from || from->name() == worn ||
        !transform()) // who heard of another skin may have ended the character
        return;
    worn = from->name(); // one that does not fit is not tried again
    if (InitSkinRendererInfo(slot, *from, renderer) && IsLoadComplete())
    {
        // Runs for each skin that is put on, so three new templates can mean three reports.
        xavatar()->OnPartComplete(this);
        OnVisible();
    }
}

/// The skin that is made for the player's channel, if there are several.
static SkinnedMeshRenderer* ChooseSkin(const SceneObject& from, bool isBody)
{
    std::vector<SkinnedMeshRenderer*> skins;
    from.ForEachInChildren<SkinnedMeshRenderer>(true,
                                                [&](SkinnedMeshRenderer& skin) { skins.push_back(&skin); });
    if (skins.empty())
        return nullptr;
    const auto fits = [](const SkinnedMeshRenderer* skin)
    { return skin->name().find("sh") != std::string::npos; };
    if (!isBody || fits(skins[0]) || !XSInterface::gameInterface || !XSInterface::gameInterface->IsHXMode())
        return skins[0];
    // Reached only for the body in HX mode when the first skin does not fit. Of a, b_sh and c_sh
    // this takes c_sh; if none has sh in its name, a is taken.
    const auto last = std::find_if(skins.rbegin(), skins.rend(), fits);
    return last == skins.rend() ? skins[0] : *last;
}

SkinnedMeshRenderer* XStoryAvatarBodyPart::InitSkinRendererInfo(const char* slot, const SceneObject& from,
                                                                Ref<SkinnedMeshRenderer>& renderer)
{
    Transform* place = transform()->Find(slot);
    if (!place)
    {
        XLogger::INFO_Format("XAvatarBodyPart.InitSkinRendererInfo rendererTs == null rendererName: {0}",
                             slot);
        return nullptr;
    }
    // The body is told by the address of the reference passed in, so callers must hand over the
    // member itself and not a copy.
    const SkinnedMeshRenderer* skin = ChooseSkin(from, &renderer == &m_bodyRenderer);
    if (!skin)
    {
        XLogger::INFO_Format("XAvatarBodyPart.InitSkinRendererInfo rawRenderer == null rendererName: {0}",
                             slot);
        return nullptr;
    }
    SceneObject& object = *place->sceneObject();
    renderer = EngineExtension::TryAddComponent<SkinnedMeshRenderer>(object);
    renderer->receivesShadows = false;
    // Needs the bones that LoadModel has listed, which is why the model comes first.
    WearSkin(*renderer, from, *skin, allBone());
    object.SetLayer(xavatar()->CurrentLayer(), true);
    return renderer;
}
