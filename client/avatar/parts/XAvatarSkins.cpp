#include "client/avatar/parts/EditorBuild.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/core/EngineExtension.h"
#include "client/core/GameSdkData.h"
#include "client/core/XLogger.h"

using namespace RirUdero;

using Skin = XAvatarPart::BodyPartSkinType;

Ref<Routine> XAvatarBodyPart::LoadAsset()
{
    co_await XAvatarPart::LoadAsset();
    if (!transform() || !xavatar())
        co_return;
    // Without a new skin there is nothing to fade from.
    if (!std::exchange(m_IsDressing, true))
        if (const SkinnedMeshRenderer* body = partTypeToSkinnedMeshRenderer(Skin::Body))
            lastBodySharedMesh = body->sharedMesh();

    for (const Skin stype : {Skin::Body, Skin::Hair, Skin::Face, Skin::Hand, Skin::Leg, Skin::Armor})
    {
        PartInfo& skin = SkinAt(stype);
        if (stype == Skin::Body || stype == Skin::Face)
            xavatar()->Quality_GetAssetName(std::string(skin.m_AssetName), skin.m_AssetName);
        if (skin.m_AssetName.empty() || (skin.load && !skin.load->done() && skin.loading == skin.m_AssetName))
            continue;
        const Ref<Routine> load = LoadSkinMesh(stype, skin.m_AssetName);
        if (isGuiPart && xavatar()->isActiveAndEnabled()) // a listener may have hidden it meanwhile
        {
            skin.loading = skin.m_AssetName;
            skin.load = load;
            xavatar()->StartRoutine(load);
        }
        else
            co_await load;
        if (!transform() || !xavatar())
            co_return;
    }
    m_IsDressing = !IsLoadComplete();
}

Ref<Routine> XAvatarBodyPart::LoadSkinMesh(Skin stype, std::string name)
{
    AssetManagement::HeldAsset<SceneObject> raw = SkinAt(stype).rawObject;
    if (SkinAt(stype).curAssetName != name)
    {
        std::string error;
        co_await raw.Load(name, &error);
        PartInfo& skin = SkinAt(stype);
        if (skin.m_AssetName != name || !transform())
            co_return;
        if (!raw)
        {
            XLogger::WARNING_Format(
                "XAvatarBodyPart.LoadSkinMesh load error name:{0} type:{1} loadAssetName:{2}  {3}",
                avatarName(), partType(), name, error);
            skin.m_AssetName = skin.curAssetName; // the old one stays
            InvokePartComplete();
            co_return;
        }
        if (skin.curAssetName != name) // it came by another way meanwhile
        {
            ClearSkinByType(stype);
            skin.rawObject = raw;
            skin.curAssetName = name;
        }
    }
    if (raw)
        PutOn(SkinAt(stype));
    if (transform() && SkinAt(stype).curAssetName == name)
        co_await LoadModelEffect(static_cast<std::int32_t>(stype), name, "_skin", "");
    // Half a body would show effects around nothing.
    SkinEffectVisible(IsLoadComplete());
}

void XAvatarBodyPart::PutOn(PartInfo& skin)
{
    if (skin.skeleton != transform())
    {
        skin.skeleton = transform();
        SuspendEffects();
        InitSkinRendererInfo(skin);
        ResumeEffects();
    }
    m_SkinVisible = true;
    if (!IsLoadComplete())
        return;
    m_IsDressing = false;
    InvokePartComplete();
    OnVisible();
}

static SkinnedMeshRenderer* FindShape(const SceneObject& skin, bool isBody)
{
    // One channel's packages have two bodies, of which it must show a certain one.
    if (!XAvatarBodyPart::isAndroid || !GameSdkData::IsAndoridHX())
        return skin.GetComponentInChildren<SkinnedMeshRenderer>();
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
        child = SceneObject::Make(skin.renderName, transform())->transform();
        child->sceneObject()->SetActive(false);
    }
    const SkinnedMeshRenderer* shape = FindShape(raw, skin.stype == Skin::Body);
    if (!shape)
        return XLogger::WARNING_Format(
            "XAvatarBodyPart.InitSkinRendererInfo rawRenderer == null rendererName: {0}", skin.renderName);
    auto* target = EngineExtension::TryAddComponent<SkinnedMeshRenderer>(*child->sceneObject());
    m_Renderers[static_cast<std::size_t>(skin.stype)] = target;
    if (skin.stype == Skin::Body)
    {
        Material_ModelFadeIn("skin_body", true, false);
        lastBodySharedMesh = target->sharedMesh();
    }

    child->sceneObject()->setLayer(xavatar()->drawnLayer());
    const int found = WearSkin(*target, raw, *shape, allBone());
    if (const Transform* list = c_isEditorBuild ? raw.transform()->Find("bones") : nullptr)
        for (const Transform* bone : list->children())
            if (!GetBone(bone->name()))
                Log::Error(Format("XAvatarBodyPart.InitSkinRendererInfo "
                                  "蒙皮缺少骨骼会导致模型无法正常显示 {0}  ->   {1}",
                                  raw.name(), bone->name()));
    if (found > 0)
        return;
    Log::Error(
        Format("XAvatarBodyPart.InitSkinRendererInfo 蒙皮无骨骼信息(导致模型无法正常显示) {0}", raw.name()));
    target->bones.clear();
    target->setSharedMesh(nullptr);
}
