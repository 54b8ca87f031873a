/*
 * Polls the screen each frame and reports changes of its orientation and size. Start records the
 * current state, so only later changes are reported. For a new size, Update runs the registered
 * Fit functions and adjusts the scaler of the 3D root before it tells the subscribers.
 */
#include "client/gui/screen/ScreenOrientationComponent.h"

#include "client/gui/screen/XGUIManager.h"
#include "engine/objects/Register.h"

REGISTER(ScreenOrientationComponent, Component)
{
    c.Static<&ScreenOrientationComponent::onUpdateOrientation>("onUpdateOrientation");
    c.Static<&ScreenOrientationComponent::resolutionRatioChange>("resolutionRatioChange");
}

// A static inside the function is created on first use, so AddFit also works from initialisers of
// static objects in other source files, whatever their order.
static std::vector<ScreenOrientationComponent::Fit>& Fits()
{
    static std::vector<ScreenOrientationComponent::Fit> s_fits;
    return s_fits;
}

void ScreenOrientationComponent::AddFit(Fit fit)
{
    Fits().push_back(fit);
}

void ScreenOrientationComponent::Start()
{
    currentOrientation = Screen::settings.orientation;
    curWidth = Screen::width();
    curHeight = Screen::height();
}

void ScreenOrientationComponent::Update()
{
    ScreenOrientation orientation = Screen::settings.orientation;
    // The new orientation is stored before the callback runs, so each change is reported once.
    if (std::exchange(currentOrientation, orientation) != orientation)
        onUpdateOrientation(static_cast<std::int32_t>(orientation));
    if (curWidth == Screen::width() && curHeight == Screen::height())
        return;
    curWidth = Screen::width();
    curHeight = Screen::height();
    FitScreen();
    resolutionRatioChange();
}

void ScreenOrientationComponent::FitScreen()
{
    for (Fit fit : Fits())
        fit();
    // A root in free scale mode has no scaler.
    const Transform* root = XGUIManager::Instance()->root3d;
    if (auto* scaler = root ? root->GetComponent<CanvasScaler>() : nullptr)
        scaler->setMatchWidthOrHeight(XGUIManager::MatchWidthOrHeight());
}

// The two actions are static, so destroying one component removes the subscribers for all of them.
void ScreenOrientationComponent::OnDestroy()
{
    onUpdateOrientation = nullptr;
    resolutionRatioChange = nullptr;
}
