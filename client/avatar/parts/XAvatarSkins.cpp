/*
 * Dresses a body: loads its skins, puts their meshes on the model's bones and shows them together.
 * HasLoaded widens the wait of the base class to the skins and their effects, and PutOnSkins then
 * runs as the last step of putting things on. Each skin keeps its template and the skeleton it was
 * built for, so a new model can be dressed again without loading. InitSkinRendererInfo does the
 * actual transfer from template to renderer.
 */
#include "client/avatar/parts/EditorBuild.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/core/EngineExtension.h"
#include "client/core/GameSdkData.h"
#include "client/core/XLogger.h"

using namespace RirUdero;
using AssetManagement::HeldAsset;

using Skin = XAvatarPart::BodyPartSkinType;

static constexpr Skin c_order[] = {Skin::Body, Skin::Hair, Skin::Face, Skin::Hand, Skin::Leg, Skin::Armor};

bool XAvatarBodyPart::HasLoaded(AssetManagement::HeldAssets& held)
{
    bool hasAll = XAvatarPart::HasLoaded(held);
    if (assetName().empty() && !transform()) // nobody to wear them
        return hasAll;
    for (const Skin stype : c_order)
    {
        // Outside the interface the skins are asked for one after another: while the hair is
        // missing, the face is not asked for. In the interface all are asked for in the same pass.
        if (!hasAll && !isGuiPart)
            return false;
        PartInfo& skin = SkinAt(stype);
        // The name is copied because the same field also receives the result. Only body and face
        // have variants by quality.
        if (xavatar() && (stype == Skin::Body || stype == Skin::Face))
            xavatar()->Quality_GetAssetName(std::string(skin.m_AssetName), skin.m_AssetName);
        const bool hasSkin =
            Holds(held, skin.m_AssetName, skin.curAssetName, ClassOf<SceneObject>(),
                  "XAvatarBodyPart.LoadSkinMesh load error name:{0} type:{1} loadAssetName:{2}  {3}");
        const std::string effect = EffectOf(static_cast<std::int32_t>(stype), skin.m_AssetName);
        const bool hasEffect = effect.empty() || held.Has(effect, ClassOf<SceneObject>());
        hasAll = hasAll && hasSkin && hasEffect;
    }
    return hasAll;
}

void XAvatarBodyPart::PutOnSkins(AssetManagement::HeldAssets& held)
{
    // Without a new skin there is nothing to fade from.
    if (const SkinnedMeshRenderer* body = partTypeToSkinnedMeshRenderer(Skin::Body))
        lastBodySharedMesh = body->sharedMesh();
    ClearUnwantedSkins();
    for (const Skin stype : c_order)
    {
        if (!transform() || !xavatar()) // someone who heard of a skin has taken it away
            return;
        PartInfo& skin = SkinAt(stype);
        if (skin.curAssetName != skin.m_AssetName)
        {
            HeldAsset<SceneObject> raw = held.Get<SceneObject>(skin.m_AssetName);
            // The old skin stays on, since it is cleared only once its successor is in hand.
            if (!raw) // wanted since the others have loaded
                continue;
            ClearSkinByType(stype);
            skin.rawObject = std::move(raw);
            skin.curAssetName = skin.m_AssetName;
        }
        // Also for a skin whose name is unchanged, since the model beneath it may be new.
        if (skin.rawObject)
            PutOn(skin);
        // PutOn may report completion, and a listener may then have removed the model or the skin.
        if (transform() && skin.rawObject)
            PutOnEffect(held, static_cast<std::int32_t>(stype), skin.curAssetName);
        // Half a body would show effects around nothing.
        SkinEffectVisible(IsLoadComplete());
    }
}

void XAvatarBodyPart::PutOn(PartInfo& skin)
{
    // A new model has another transform, so the skin is built again for it; on the same one the
    // work is not repeated.
    if (skin.skeleton != transform())
    {
        skin.skeleton = transform();
        SuspendEffects();
        InitSkinRendererInfo(skin);
        ResumeEffects();
    }
    m_SkinVisible = true;
    // While other skins are missing this one is built but not shown. The one that completes the
    // set shows them all.
    if (!IsLoadComplete())
        return;
    ShowSkins();
    InvokePartComplete(); // scripts may hide it
}

static SkinnedMeshRenderer* FindShape(const SceneObject& skin, bool isBody)
{
    // One channel's packages have two bodies, of which it must show a certain one.
    if (!XAvatarBodyPart::isAndroid || !GameSdkData::IsAndoridHX())
        return skin.GetComponentInChildren<SkinnedMeshRenderer>();
    // Takes the first renderer, or for a body the last one with "sh" in its name. Of "body" and
    // "body_sh", a body gets "body_sh" and other skins get "body". A first renderer that is marked
    // itself is kept.
    SkinnedMeshRenderer *first = nullptr, *marked = nullptr;
    skin.ForEachInChildren<SkinnedMeshRenderer>(true,
                                                [&](SkinnedMeshRenderer& renderer)
                                                {
                                                    if (!first)
                                                        first = &renderer;
                                                    if (renderer.name().find("sh") != std::string::npos)
                                                        marked = &renderer;
                                                });
    const bool isMarked = first && first->name().find("sh") != std::string::npos;
    return isBody && marked && !isMarked ? marked : first;
}

void XAvatarBodyPart::InitSkinRendererInfo(const PartInfo& skin)
{
    const SceneObject& raw = *skin.rawObject;
    Transform* child = transform()->Find(skin.renderName);
    if (!child)
    {
        XLogger::WARNING_Format("XAvatarBodyPart.InitSkinRendererInfo rendererTs == null rendererName: {0}",
                                skin.renderName);
        // Starts inactive, so that it is not seen before the skins are shown.
        child = SceneObject::Make(skin.renderName, transform())->transform();
        child->sceneObject()->SetActive(false);
    }
    const SkinnedMeshRenderer* shape = FindShape(raw, skin.stype == Skin::Body);
    if (!shape)
        return XLogger::WARNING_Format(
            "XAvatarBodyPart.InitSkinRendererInfo rawRenderer == null rendererName: {0}", skin.renderName);
    auto* target = EngineExtension::TryAddComponent<SkinnedMeshRenderer>(*child->sceneObject());
    m_Renderers.at(static_cast<std::size_t>(skin.stype)) = target;
    if (skin.stype == Skin::Body)
    {
        // Both the copy for fading and the old mesh must be taken before WearSkin overwrites the
        // renderer.
        Material_ModelFadeIn("skin_body", true, false);
        lastBodySharedMesh = target->sharedMesh();
    }

    child->sceneObject()->setLayer(xavatar()->drawnLayer());
    const int found = WearSkin(*target, raw, *shape, allBone());
    // Only in an editor build: names each bone that the template lists and the model lacks.
    // Elsewhere the list is null and the loop is skipped.
    if (const Transform* list = c_isEditorBuild ? raw.transform()->Find("bones") : nullptr)
        for (const Transform* bone : list->children())
            if (!GetBone(bone->name()))
                Log::Error(Format("XAvatarBodyPart.InitSkinRendererInfo "
                                  "蒙皮缺少骨骼会导致模型无法正常显示 {0}  ->   {1}",
                                  raw.name(), bone->name()));
    // One matching bone is enough to keep the skin; the missing ones are only logged.
    if (found > 0)
        return;
    Log::Error(
        Format("XAvatarBodyPart.InitSkinRendererInfo 蒙皮无骨骼信息(导致模型无法正常显示) {0}", raw.name()));
    // With no bone to follow, the mesh could not be posed, so the renderer is left empty but stays
    // registered for its slot.
    target->bones.clear();
    target->setSharedMesh(nullptr);
}
