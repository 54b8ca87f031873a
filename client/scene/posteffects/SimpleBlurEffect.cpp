/*
 * Draws the picture once through a blur material, with no fade or intermediate texture.
 */
#include "client/scene/posteffects/SimpleBlurEffect.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(SimpleBlurEffect, PostEffectBase)
{
    c.Field<&SimpleBlurEffect::BlurRadius>("BlurRadius");
    c.Operation<&SimpleBlurEffect::Show>("Show");
    c.Operation<&SimpleBlurEffect::Hide>("Hide");
}

void SimpleBlurEffect::OnCreate()
{
    TakeShader("Custom/SimpleBlurEffect");
}

void SimpleBlurEffect::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_radius("_BlurRadius");
    // The radius is passed on at each draw, so a changed `BlurRadius` shows in the next picture
    // without further calls.
    material.SetFloat(c_radius, BlurRadius);
    Graphics::Blit(&source, destination, &material);
}
