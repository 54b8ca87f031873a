// Access to the parts of an entity's body, to their bones and to the components of their models.

#include "client/avatar/parts/XAvatarPart.h"
#include "client/core/EngineExtension.h"
#include "client/world/entities/GMEntity.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

/// Finds the capsule of a part's model, and the factor for its measures.
static CapsuleCollider* CapsuleOf(const SceneObject* model, float& scale)
{
    CapsuleCollider* capsule = model ? model->GetComponent<CapsuleCollider>() : nullptr;
    // The local y scale of the capsule's own transform is the one factor for radius, height and
    // center alike; the scales of parents are not included. A radius of 0.5 at a scale of 2
    // becomes 1.
    scale = capsule ? capsule->transform()->localScale().y : 0;
    return capsule;
}

// The strings are the names under which scripts reach the operations, so they have to stay exactly
// as they are. A missing part or model makes an operation do nothing or return null, false or 0.
EXTEND(GMEntity)
{
    using E = GMEntity;
    using I = std::int32_t;
    c.Operation<&E::Utility_GetPartByType>("Utility_GetPartByType");
    c.Operation<&E::Utility_GetBoneByPart>("Utility_GetBoneByPart");
    c.Operation<&E::Utility_GetBoneByPartEx>("Utility_GetBoneByPartEx");
    // A part whose model has no transform yet counts as absent here, although
    // Utility_GetPartByType already returns it.
    c.Operation<[](E& e, I partType, bool isMain) { return e.ModelOf(partType, isMain) != nullptr; }>(
        "Utility_IsPartExist");
    // The ModelOf test comes first because it proves that the part is not null before isShown is
    // called on it.
    c.Operation<[](E& e, I partType, bool isMain) {
        return e.ModelOf(partType, isMain) && e.Utility_GetPartByType(partType, isMain)->isShown();
    }>("Utility_IsPartVisible");
    c.Operation<[](E& e, I partType, bool enabled, bool isMain)
                {
                    const SceneObject* model = e.ModelOf(partType, isMain);
                    if (Collider* collider = model ? model->GetComponent<Collider>() : nullptr)
                        collider->setEnabled(enabled);
                }>("Utility_SetPartColliderEnalbed");
    c.Operation<[](E& e, I partType, bool isMain)
                {
                    float scale = 0;
                    const CapsuleCollider* capsule = CapsuleOf(e.ModelOf(partType, isMain), scale);
                    return capsule ? capsule->radius() * scale : 0;
                }>("Utility_GetSkinRadiusByPart");
    c.Operation<&E::Utility_SyncColliderByPart>("Utility_SyncColliderByPart");
    c.Operation<&E::Utility_GetMainSkinRadius>("Utility_GetMainSkinRadius");
    c.Operation<[](E& e, I partType, const std::string& component, bool isMain)
                {
                    const Class* kind = Class::Find(component);
                    const SceneObject* model = e.ModelOf(partType, isMain);
                    if (model && kind)
                        ::Destroy(model->GetComponent(*kind));
                }>("Utility_DestoryPartComponent");
    c.Operation<[](E& e, I partType, const Class& type, bool isMain) -> Component*
                {
                    SceneObject* model = e.ModelOf(partType, isMain);
                    return model ? EngineExtension::TryAddComponent(*model, type) : nullptr;
                }>("Utility_TryGetPartComponent");
    c.Operation<[](E& e, I partType, const std::string& materialName, bool isMain)
                {
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, isMain))
                        part->SetMaterial(materialName);
                }>("Utility_SetPartMaterial");
    c.Operation<[](E& e, I partType, bool hide, bool isMain)
                {
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, isMain))
                        e.mainAvatar()->SetPartShadowVisible(part, hide);
                }>("Utility_SetPartShadow");
}

// The part lookups of the other methods end here. A part type of -1 stands for the body, and
// isMainAvatar = false yields null whatever the type. A result other than null also means that
// mainAvatar() is not null.
XAvatarPart* GMEntity::Utility_GetPartByType(std::int32_t partType, bool isMainAvatar) const
{
    const XAvatar* avatar = isMainAvatar ? mainAvatar() : nullptr;
    return avatar ? avatar->GetPart(partType == -1 ? XAvatar::bodyType.stored() : partType) : nullptr;
}

SceneObject* GMEntity::ModelOf(std::int32_t partType, bool isMain) const
{
    const XAvatarPart* part = Utility_GetPartByType(partType, isMain);
    return part && part->transform() ? part->transform()->sceneObject() : nullptr;
}

Transform* GMEntity::Utility_GetBoneByPart(std::int32_t partType, const std::string& boneName,
                                           bool isMainAvatar) const
{
    const XAvatarPart* part = Utility_GetPartByType(partType, isMainAvatar);
    return part ? part->GetBone(boneName) : nullptr;
}

// The second lookup runs only when the first finds nothing and a fallback name is given; an empty
// name means that there is no fallback. If the part itself is missing, both lookups give null.
Transform* GMEntity::Utility_GetBoneByPartEx(std::int32_t partType, const std::string& boneName,
                                             const std::string& fallBackBoneName, bool isMainAvatar) const
{
    Transform* bone = Utility_GetBoneByPart(partType, boneName, isMainAvatar);
    return bone || fallBackBoneName.empty() ? bone
                                            : Utility_GetBoneByPart(partType, fallBackBoneName, isMainAvatar);
}

// Copies the measures of a part's capsule to the entity's own collider: the character controller
// if there is one, the skin capsule otherwise. If either side is missing, nothing changes.
void GMEntity::Utility_SyncColliderByPart(std::int32_t partType, bool isMainAvatar)
{
    float scale = 0;
    const CapsuleCollider* from = CapsuleOf(ModelOf(partType, isMainAvatar), scale);
    RoundCollider* to = m_Move_CharacterController;
    if (!to)
        to = m_skinCapsuleCollider;
    if (!from || !to)
        return;
    // The measures are in the model's own units, so all three take the same factor. With a scale
    // of 1.5, a height of 2 becomes 3 and a radius of 0.5 becomes 0.75.
    to->setCenter(from->center() * scale);
    to->setRadius(from->radius() * scale);
    to->setHeight(from->height() * scale);
}

// Prefers the controller as Utility_SyncColliderByPart does, so after a sync it returns the radius
// written there. 0 is also the answer when there is neither collider.
float GMEntity::Utility_GetMainSkinRadius() const
{
    if (m_Move_CharacterController)
        return m_Move_CharacterController->radius();
    return m_skinCapsuleCollider ? m_skinCapsuleCollider->radius() : 0;
}
