#include "client/launch/DefaultLoaderGUI.h"

#include "engine/objects/Register.h"

REGISTER(DefaultLoaderGUI, Component) {}

std::string DefaultLoaderGUI::s_loadingCgName = "loadingCg.mp4";
bool DefaultLoaderGUI::isEnterGame = false;

void DefaultLoaderGUI::Open(Action<>) {}
void DefaultLoaderGUI::Close() {}
void DefaultLoaderGUI::SetProgress(float, float) {}
void DefaultLoaderGUI::SetContenText(const std::string&) {}
void DefaultLoaderGUI::SetVerText(const std::string&) {}
void DefaultLoaderGUI::SetDescText(const std::string&) {}
void DefaultLoaderGUI::SetText(const std::string&, const std::string&) {}
void DefaultLoaderGUI::SetSliderState(bool) {}
void DefaultLoaderGUI::PlayVideo(const std::string&, bool, XVideoPlayer::PathType) {}
void DefaultLoaderGUI::PauseVideo() {}
void DefaultLoaderGUI::SetSliderOnCompleteAction(Action<>) {}
void DefaultLoaderGUI::SetSliderUpdateAction(Action<float>) {}
bool DefaultLoaderGUI::GetIsInit()
{
    return false;
}
