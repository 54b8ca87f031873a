/*
 * Chooses and plays a sound for each click. OnPointerClick leads through PlayMusic to ClickMusic,
 * which tests the gray state first, then the cancelled state, and otherwise takes the normal
 * sound. These states are read from the components at each call, while the default sound is
 * derived from the sprite once and stored. Playback goes through s_PlaySound, which does nothing
 * until it is set.
 */
#include "client/gui/controls/XButtonMusic.h"

#include "client/gui/controls/XButton.h"
#include "client/gui/controls/XButtonGroup.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/TextMeshSubMesh.h"

using namespace XGUI;

REGISTER(XButtonMusic, Component)
{
    c.Field<&XButtonMusic::isEnable>("isEnable");
    c.Field<&XButtonMusic::normalMusicName>("normalMusicName");
    c.Field<&XButtonMusic::grayMusicName>("grayMusicName");
    c.Field<&XButtonMusic::cancelMusicName>("cancelMusicName");
    c.Operation<&XButtonMusic::DefaultMusic>("DefaultMusic");
    c.Operation<Overload<>(&XButtonMusic::PlayMusic)>("PlayMusic");
    c.Operation<Overload<const std::string&>(&XButtonMusic::PlayMusic)>("PlayMusic");
    c.Operation<&XButtonMusic::OnPointerDown>("OnPointerDown");
    c.Operation<&XButtonMusic::OnPointerClick>("OnPointerClick");
}

namespace
{
// The cast gives null for a null pointer and for graphics that are not images, so a missing
// graphic simply does not match.
bool ShowsSprite(const Graphic* graphic, std::string_view name)
{
    auto* image = dynamic_cast<const Image*>(graphic);
    return image && image->sprite() && image->sprite()->name() == name;
}

bool HasGrayMaterial(const Graphic& graphic)
{
    const Material* material = graphic.material();
    const Shader* shader = material ? material->shader() : nullptr;
    return shader && (shader->name() == "X_Shader/G_GUI/MaskGray" || shader->name() == "X_Shader/G_GUI/Gray");
}
} // namespace

void XButtonMusic::OnCreate()
{
    DefaultMusic();
}

void XButtonMusic::DefaultMusic()
{
    const auto* graphic = GetComponent<Graphic>();
    // A button with the sprite common_btn_an06 gets ui_click2.ogg, and one without an image gets
    // ui_click1.ogg. The choice is stored, so a sprite that changes later has no effect until this
    // method runs again.
    defaultMusic = ShowsSprite(graphic, XButton::s_CommonBtnImgName2)   ? "ui_click2.ogg"
                   : ShowsSprite(graphic, XButton::s_CommonBtnImgName1) ? "ui_click3.ogg"
                                                                        : "ui_click1.ogg";
}

void XButtonMusic::OnPointerClick(PointerEvent&)
{
    if (isEnable)
        PlayMusic();
}

void XButtonMusic::PlayMusic()
{
    if (defaultMusic.empty()) // never shown yet
        DefaultMusic();
    PlayMusic(ClickMusic());
}

// The result refers to a member or to the static string and is valid until that member changes. It
// can be empty before DefaultMusic has run.
const std::string& XButtonMusic::ClickMusic() const
{
    static const std::string c_error = "ui_error1.ogg";
    // Gray is tested first, so a selected button that is also gray plays the gray sound.
    if (IsGray())
        return grayMusicName.empty() ? c_error : grayMusicName;
    if (!cancelMusicName.empty() && IsCancelled())
        return cancelMusicName;
    return normalMusicName.empty() ? defaultMusic : normalMusicName;
}

void XButtonMusic::PlayMusic(const std::string& name)
{
    if (!name.empty())
        s_PlaySound(name, 1);
}

bool XButtonMusic::IsCancelled() const
{
    auto* button = GetComponent<XButton>();
    // A selected button that has a group, or shows the tip sprite, keeps its normal sound.
    return button && !button->group() && button->isSelected() && !IsTip();
}

bool XButtonMusic::IsGray() const
{
    // A disabled control counts as gray whatever its materials are.
    if (const auto* control = GetComponent<Selectable>(); control && !control->enabled())
        return true;
    // Sub-meshes of the label and objects on the button come last.
    bool isOver = false, isGray = false;
    sceneObject()->ForEachInChildren<Graphic>(false,
                                              [&](const Graphic& graphic)
                                              {
                                                  // Once a sub-mesh is met, isOver stays true and
                                                  // later materials are ignored. The order image,
                                                  // sub-mesh, gray icon gives false, while gray image,
                                                  // sub-mesh gives true.
                                                  isOver = isOver ||
                                                           dynamic_cast<const TextMeshSubMesh*>(&graphic);
                                                  isGray = isGray || (!isOver && HasGrayMaterial(graphic));
                                              });
    return isGray;
}

bool XButtonMusic::IsTip() const
{
    bool isTip = false;
    // Hidden images are left out, so the sprite counts only while it is shown.
    sceneObject()->ForEachInChildren<Image>(false, [&](const Image& image)
                                            { isTip = isTip || ShowsSprite(&image, "common_btn_18"); });
    return isTip;
}
