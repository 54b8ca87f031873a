/*
 * Gives the parts of a story's characters one way to take a skeleton and a mesh, both through the
 * same private step with a different place to fill. A derived class answers where the layer comes
 * from and whether it is UI or casts shadows.
 */
#pragma once

#include "client/avatar/parts/Character.h"
#include "client/avatar/parts/CharacterPart.h"

/// A part of a character that a story dresses. The game says how it is drawn.
class StoryPart : public CharacterPart
{
public:
    void InitSkeleton(SceneObject* skeleton) { Init(m_SkeletonGameObject, skeleton); }
    void InitMesh(SceneObject* mesh) { Init(m_MeshGameObject, mesh); }
    void UpdateShadow(bool isRemove);

protected:
    virtual SceneObject* layerSource() const = 0;
    virtual bool isUI() const = 0;
    virtual bool castsShadow() const = 0;
    BoneMap FindBones(Transform& skeleton) const override;
    void BoneMissing(const std::string& name) const override;
    void Join(SceneObject& object) override;
    void Finish(SceneObject& object) override;

    Ref<Transform> m_BoneEffRoot;
    std::vector<Ref<Transform>> m_BoneEffChilds;

private:
    void Init(Ref<SceneObject>& place, SceneObject* object);
};
