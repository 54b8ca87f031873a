/*
 * Makes the members common to story characters and their parts known to the register. A class
 * calls the matching template inside its own registration and then adds what only it has.
 */
#pragma once

#include "client/core/EngineExtension.h"
#include "client/story/actors/StoryPart.h"
#include "engine/objects/Register.h"

/// Registers the members that all characters made of parts share.
template <class Avatar, class Part>
void RegisterStoryCharacter(ClassBuilder<Avatar>& c)
{
    // The word template is needed in these calls because the type of c depends on a template
    // parameter; without it the angle brackets would be read as comparisons.
    c.template Callback<&Avatar::onSkeletonChange>("onSkeletonChange");
    c.template Callback<&Avatar::onMeshChange>("onMeshChange");
    c.template Callback<&Avatar::onPreSkeletionChange>("onPreSkeletionChange");
    c.template Field<&Avatar::isUI>("isUI", Marks::ReadWrite);
    c.template Property<&Avatar::isCastShadow, &Avatar::setIsCastShadow>("isCastShadow");
    c.template Operation<&Avatar::GetPart>("GetPart");
    // Operations and callbacks differ here in little more than a capital letter: onMeshChange is
    // the callback, OnMeshChange the character's method for one part.
    c.template Operation<[](Avatar& avatar, Part& part) { avatar.OnPreSkeletionChange(part); }>(
        "OnPreSkeletionChange");
    c.template Operation<[](Avatar& avatar, Part& part) { avatar.OnSkeletionChange(part); }>(
        "OnSkeletionChange");
    c.template Operation<[](Avatar& avatar, Part& part) { avatar.OnMeshChange(part); }>("OnMeshChange");
}

/// Registers the members that all such parts share.
template <class Part>
void RegisterStoryPart(ClassBuilder<Part>& c)
{
    // Registered with a getter alone, so these are only read through the register; changes go
    // through SetPartData, InitSkeleton and the other operations.
    c.template Property<&Part::partType>("partType");
    c.template Property<&Part::attachPartType>("attachPartType");
    c.template Property<&Part::attachBoneName>("attachBoneName");
    c.template Property<&Part::attachTargetPart>("attachTargetPart");
    c.template Property<&Part::skeletonGameObject>("skeletonGameObject");
    c.template Property<&Part::meshGameObject>("meshGameObject");
    c.template Property<&Part::transformSkeleton>("transformSkeleton");
    c.template Property<&Part::transformMesh>("transformMesh");
    c.template Property<&Part::xAvatarSkinned>("xAvatarSkinned");
    c.template Property<&Part::skinnedMeshRenderer>("skinnedMeshRenderer");
    c.template Property<&Part::xStoryAvatar>("xStoryAvatar");
    c.template Property<&Part::allBones>("allBones");
    c.template Field<&Part::optimeizeGameObjects>("optimeizeGameObjects", Marks::ReadWrite);
    c.template Operation<&Part::SetPartData>("SetPartData");
    c.template Operation<&Part::InitSkeleton>("InitSkeleton");
    c.template Operation<&Part::InitMesh>("InitMesh");
    c.template Operation<&Part::UpdateBones>("UpdateBones");
    c.template Operation<&Part::UpdateShadow>("UpdateShadow");
    c.template Operation<&Part::GetBone>("GetBone");
    // The part that is passed in is ignored: the receiver leaves its own target before a skeleton
    // changes and updates its bones afterwards, whichever part was named.
    c.template Operation<[](Part& part, Part*) { part.LeaveTarget(); }>("OnAttachPreSkeletionChange");
    c.template Operation<[](Part& part, Part*) { part.UpdateBones(); }>("OnAttachSkeletionChange");
    // Works on the transform it is given and not on the part; allChild is false when left out.
    c.template Operation<[](Part&, Transform& t, std::int32_t layer, bool allChild)
                         { EngineExtension::SetLayer(t, layer, allChild); }>("SetLayer", {false});
}
