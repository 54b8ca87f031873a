/*
 * Fits a ready scene object into a story character: it puts the object in its place, maps the
 * skeleton's bones by name and passes on the source's layer. Material quality and shadows go
 * through the game interface and are skipped without one.
 */
#include "client/story/actors/StoryPart.h"

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/core/XSInterface.h"
#include "client/scene/XOptimizeUtility.h"
#include "engine/objects/Layers.h"

void StoryPart::Init(Ref<SceneObject>& place, SceneObject* object)
{
    if (object)
        PutOn(place, *object);
}

BoneMap StoryPart::FindBones(Transform& skeleton) const
{
    BoneMap bones;
    // The first bone with a name is kept, and later ones are just logged.
    for (const Ref<Transform>& bone : EngineExtension::FindAllChilds(skeleton, true))
        if (!bones.try_emplace(bone->name(), bone).second)
            XLogger::WARNING_Format("XStoryAvatarPart::get_allBones repeat name {0}", bone->name());
    return bones;
}

void StoryPart::BoneMissing(const std::string& name) const
{
    XLogger::WARNING_Format("XAvatarPart::UpdateBones allBones not exist {0}", name);
}

void StoryPart::Join(SceneObject& object)
{
    // An object keeps its own layer when there is no source or the source is on the default one.
    const SceneObject* source = layerSource();
    if (source && source->layer() != Layers::c_default)
        object.SetLayer(source->layer(), true);
}

void StoryPart::Finish(SceneObject& object)
{
    if (XSInterface::gameInterface)
        XSInterface::gameInterface->SetAvatarPartMatQuality(object, isUI());
    if (castsShadow())
        UpdateShadow(false);
    // Applies to the skeleton's own object, not to other parts joined to it.
    if (&object == m_SkeletonGameObject)
        XOptimizeUtility::DynamicBoneEnabled(object, false);
}

void StoryPart::UpdateShadow(bool isRemove)
{
    // Adding and removing go through the same check, so a part without a skin is skipped both
    // times.
    SkinnedMeshRenderer* skin = skinnedMeshRenderer();
    if (!skin || !XSInterface::gameInterface)
        return;
    if (isRemove)
        XSInterface::gameInterface->RemoveCastShadow(skin, isUI());
    else
        XSInterface::gameInterface->AddCastShadow(skin, isUI());
}
