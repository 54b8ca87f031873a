/*
 * Starts a fade by writing its begin, end, direction and blend flag into the graphic's material
 * once, so nothing here runs per frame. Both ways to play go through Vaildate, which finds the
 * graphic before the material because the second step needs the first. PlayWithCompleleCallBack
 * adds a timer for the end of the fade, which leads to Complete and the event.
 */
#include "client/gui/images/XImageFadeAnime.h"

#include "client/assets/XShader.h"
#include "client/core/TimerManager.h"
#include "client/gui/base/Uv1.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/Image.h"

REGISTER(XImageFadeAnime, MeshEffect)
{
    using Fade = XImageFadeAnime;
    c.Field<&Fade::duration>("duration");
    c.Field<&Fade::delay>("delay");
    c.Field<&Fade::blendAlpha>("blendAlpha");
    c.Field<&Fade::onComplete>("onComplete");
    c.Field<&Fade::m_graphic>("graphic");
    c.Field<&Fade::matName>("matName");
    c.Field<&Fade::sprite>("sprite", Marks::Read);
    c.Operation<Overload<bool, bool>(&Fade::Play)>("Play", {true, false});
    c.Operation<Overload<float, float, bool>(&Fade::Play)>("Play", {0.0, true});
    c.Operation<&Fade::PlayWithCompleleCallBack>("PlayWithCompleleCallBack", {0.0, true});
    c.Operation<&Fade::Vaildate>("Vaildate");
    c.Operation<&Fade::VaildateGraphic>("VaildateGraphic");
    c.Operation<&Fade::VaildateMaterial>("VaildateMaterial");
    c.Operation<&Fade::VaildateSprite>("VaildateSprite");
}

bool XImageFadeAnime::VaildateGraphic()
{
    // A graphic set in the field wins over the one on the object.
    if (!m_graphic)
        m_graphic = graphic();
    return m_graphic;
}

bool XImageFadeAnime::VaildateMaterial()
{
    if (!m_graphic)
        return false;
    // The name only has to contain matName, so a material that is already prepared is kept and no
    // further copy is made.
    const Material* shown = m_graphic->material();
    if (shown && shown->name().find(matName) != std::string::npos)
        return true;
    const Material* original = XShader::GetMaterial(matName);
    if (!original)
    {
        Log::Warning(Format("Find not material: <color=yellow>{0}</color> from XShader", matName));
        return false;
    }
    // The fade times belong to one graphic, so they go into a copy. Written to the original, they
    // would affect every graphic that uses it.
    matInstantiate = original->Copy();
    m_graphic->setMaterial(matInstantiate);
    return true;
}

bool XImageFadeAnime::VaildateSprite()
{
    // A graphic that is not an Image gives false here and leaves the earlier sprite in the field.
    auto* image = dynamic_cast<Image*>(m_graphic.get());
    if (image)
        sprite = image->sprite();
    return image && sprite;
}

bool XImageFadeAnime::Vaildate()
{
    if (!VaildateGraphic() || !VaildateMaterial())
        return false;
    m_graphic->SetVerticesDirty();
    return true;
}

bool XImageFadeAnime::Play(bool fadeIn, bool WithCompleteCall)
{
    return WithCompleteCall ? PlayWithCompleleCallBack(duration, delay, fadeIn)
                            : Play(duration, delay, fadeIn);
}

bool XImageFadeAnime::Play(float seconds, float wait, bool fadeIn)
{
    if (!Vaildate())
        return false;
    // With a real time of 10, a wait of 0.5 and 2 seconds of fading, the shader gets 10.5 as begin
    // and 12.5 as end.
    const float begin = static_cast<float>(Clock::realTime()) + wait;
    m_graphic->material()->SetVector("_FadeParam", {begin, begin + seconds, fadeIn, blendAlpha});
    return true;
}

bool XImageFadeAnime::PlayWithCompleleCallBack(float seconds, float wait, bool fadeIn)
{
    if (!Play(seconds, wait, fadeIn))
        return false;
    // A new fade replaces the pending completion call, so the event is not raised in the middle of
    // it.
    TimerManager::DelTimer(timer_id);
    timer_id = TimerManager::AddTimer({this, &XImageFadeAnime::Complete}, seconds + wait);
    return true;
}

void XImageFadeAnime::Complete()
{
    // Cleared before the event, because a handler may start another fade and store a new timer,
    // which clearing afterwards would lose.
    timer_id = -1;
    if (isActiveAndEnabled() && onComplete)
        onComplete->Invoke();
}

void XImageFadeAnime::OnDisable()
{
    // Drops the pending completion call and resets the number in one step, so no stale number
    // stays behind.
    TimerManager::DelTimer(std::exchange(timer_id, -1));
    MeshEffect::OnDisable();
}

void XImageFadeAnime::OnDestroy()
{
    // The copy was made by this component, so it goes with it.
    DestroyNow(matInstantiate);
}

void XImageFadeAnime::ModifyMesh(GraphicMesh& mesh)
{
    // Position of each vertex in the quad.
    constexpr Vector4 s_uv1{0, 0, 1, 1};
    UseUv1(*this);
    Log::Info(Format("({0}, {1}, {2}, {3})", s_uv1.x, s_uv1.y, s_uv1.z, s_uv1.w));
    SetQuadUv1(mesh, s_uv1);
}
