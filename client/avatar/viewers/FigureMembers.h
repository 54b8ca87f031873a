/*
 * Lists for the script binding the members that figure classes have in common, so that a class
 * need not repeat them. Both templates work by member name: T needs no particular base for them,
 * but apart from the optional setXAvatar it must have each name used here with a fitting
 * signature, or registering that class does not compile. XGUIAvatar calls both, one after the
 * other, from its own REGISTER block.
 */
#pragma once

#include "client/avatar/viewers/Figure.h"
#include "engine/objects/Register.h"

/// What scripts see of every figure, whatever shows it.
template <class T>
void RegisterFigure(ClassBuilder<T>& c)
{
    // The test is answered at compile time for each T. A class without setXAvatar still compiles
    // and gets xAvatar as a property that scripts can read but not set.
    if constexpr (requires { &T::setXAvatar; })
        c.template Property<&T::xAvatar, &T::setXAvatar>("xAvatar");
    else
        c.template Property<&T::xAvatar>("xAvatar");
    c.template Property<&T::effectPrefab, &T::setEffectPrefab>("effectPrefab");
    c.template Property<&T::uiBoneName, &T::setUiBoneName>("uiBoneName");
    c.template Property<&T::uiSpeciallyBoneName, &T::setUiSpeciallyBoneName>("uiSpeciallyBoneName");
    c.template Operation<&T::SetMulityColors>("SetMulityColors");
    c.template Operation<&T::SetHairColor>("SetHairColor");
    c.template Operation<&T::SetFresnel>("SetFresnel");
    c.template Operation<&T::SetAnimations>("SetAnimations");
}

/// And of those whose parts are animated by tags.
template <class T>
void RegisterAnimations(ClassBuilder<T>& c)
{
    c.template Operation<&T::Anim_PlayStand>("Anim_PlayStand");
    c.template Operation<&T::Anim_PlayRun>("Anim_PlayRun");
    c.template Operation<&T::Anim_PlayRunAdd>("Anim_PlayRunAdd");
    c.template Operation<&T::Anim_StandRunBlendIndex>("Anim_StandRunBlendIndex");
    c.template Operation<&T::Anim_SetTrigger>("Anim_SetTrigger");
    c.template Operation<&T::Anim_SetBool>("Anim_SetBool");
    c.template Operation<&T::Anim_SetFloat>("Anim_SetFloat");
    c.template Operation<&T::Anim_SetInteger>("Anim_SetInteger");
    c.template Operation<&T::Anim_SetTriggerInteger>("Anim_SetTriggerInteger");
    c.template Operation<&T::Anim_PlayQueue>("Anim_PlayQueue");
    c.template Operation<&T::Anim_SetSpeed>("Anim_SetSpeed");
    c.template Operation<&T::Anim_SetUpdateMode>("Anim_SetUpdateMode");
    c.template Operation<&T::Anim_PlayAnim>("Anim_PlayAnim");
    c.template Operation<&T::Anim_SetAnimationController>("Anim_SetAnimationController");
    c.template Operation<&T::Anim_SetAnimationControllerEx>("Anim_SetAnimationControllerEx");
    c.template Operation<&T::Anim_GetAnimationController>("Anim_GetAnimationController");
    c.template Operation<&T::Anim_GetAnimator>("Anim_GetAnimator");
    c.template Operation<&T::PlayAnim>("PlayAnim");
    c.template Property<&T::runAnimationSpeed, &T::setRunAnimationSpeed>("runAnimationSpeed");
    c.template Property<&T::standBlendTreeIdx>("standBlendTreeIdx");
    c.template Property<&T::runBlendTreeIdx>("runBlendTreeIdx");
    // Given a getter alone, so scripts can read the flag but not write it.
    c.template Property<[](const T& self) { return self.crossBool; }>("crossBool");
    // The spelled-out return type matters: without it the lambda would deduce a plain vector and
    // copy all the names at each read. Writes go through SetAnimations, the same method scripts
    // can call by name.
    c.template Property<[](const T& self) -> const std::vector<std::string>& { return self.m_ActionNames; },
                        &T::SetAnimations>("m_ActionNames");
    c.template Property<[](const T& self) { return self.iscombination; },
                        [](T& self, bool value) { self.iscombination = value; }>("iscombination");
}
