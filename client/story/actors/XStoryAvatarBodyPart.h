#pragma once

#include "client/story/actors/XStoryAvatarPartNew.h"

/// The body: a skeleton that wears a body, hair and a face out of templates of their own.
class XStoryAvatarBodyPart : public XStoryAvatarPartNew
{
    REGISTERED(XStoryAvatarBodyPart)

public:
    explicit XStoryAvatarBodyPart(XStoryAvatarNew* avatar = nullptr) : XStoryAvatarPartNew(avatar) {}

    Ref<SceneObject> bodyAssetPrefab, hairAssetPrefab, faceAssetPrefab;

    void LoadAsset() override;

protected:
    void ModelChanged() override;

private:
    void LoadSkinModel();
    void Wear(const char* slot, const SceneObject* from, std::string& worn,
              Ref<SkinnedMeshRenderer>& renderer);
    SkinnedMeshRenderer* InitSkinRendererInfo(const char* slot, const SceneObject& from,
                                              Ref<SkinnedMeshRenderer>& renderer);

    std::string m_BodyAssetName, m_HairAssetName, m_FaceAssetName; ///< of the templates that it wears
};
