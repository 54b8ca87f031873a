/*
 * Runs the loading screen from one persistent component. Open loads the view, binds its widgets,
 * adds the video player, then shows the chosen pictures and starts the slideshow. isOpen only
 * tells that there is a view, while isInit tells that binding has succeeded. SetProgress moves the
 * bar with a tween that reports to OnBarMoved and OnBarArrived, and these raise the scripts'
 * actions. Unload stops the running work first, then closes the view, and only then gives back the
 * pictures and drops the actions.
 */
#include "client/launch/DefaultLoaderGUI.h"

#include "client/assets/AssetConvertManager.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/EngineExtension.h"
#include "client/core/GameSdkData.h"
#include "client/core/PersistentObject.h"
#include "client/core/TimerManager.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/gui/screen/XImageAdapt.h"
#include "client/scene/look/CameraNotFog.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

using namespace AssetManagement;

REGISTER(DefaultLoaderGUI, Component)
{
    using Loader = DefaultLoaderGUI;
    c.Static<&Loader::s_AssetName>("s_AssetName");
    c.Static<&Loader::s_loadingCgName>("s_loadingCgName");
    c.Static<&Loader::isShowSplash>("isShowSplash");
    c.Static<&Loader::isEnterGame>("isEnterGame");
    c.Property<&Loader::Instance, [](Loader* screen) { s_DefaultLoaderGUI = screen; }>("s_DefaultLoaderGUI");
    c.Property<[](Loader& self) { return self.m_view.object.get(); }>("instanceObject");
    c.Property<[](Loader& self) { return self.isOpen() ? self.m_view.object->transform() : nullptr; }>(
        "instanceTransform");
    c.Field<&Loader::progressSlider>("progressSlider", Marks::Read);
    c.Field<&Loader::progressText>("progressText", Marks::Read);
    c.Field<&Loader::contentText>("contentText", Marks::Read);
    c.Field<&Loader::verText>("verText", Marks::Read);
    c.Field<&Loader::descText>("descText", Marks::Read);
    c.Field<&Loader::m_Camera>("m_Camera", Marks::Read);
    c.Callback<&Loader::SliderDOValueOnCompleteAction>("SliderDOValueOnCompleteAction");
    c.Callback<&Loader::SliderDOValueUpdateAction>("SliderDOValueUpdateAction");
    // The values in braces here and below stand for arguments that scripts leave out. They repeat
    // the defaults in the class declaration, so change both together.
    c.Operation<&Loader::Open>("Open", {nullptr});
    c.Operation<&Loader::Close>("Close");
    c.Operation<&Loader::SetProgress>("SetProgress", {0.1});
    c.Operation<&Loader::SetContenText>("SetContenText");
    c.Operation<&Loader::SetVerText>("SetVerText");
    c.Operation<&Loader::SetDescText>("SetDescText");
    c.Operation<&Loader::SetText>("SetText");
    c.Operation<&Loader::SetSliderState>("SetSliderState");
    c.Operation<&Loader::PlayVideo>("PlayVideo", {true, std::int64_t(0)});
    c.Operation<&Loader::PauseVideo>("PauseVideo");
    c.Operation<&Loader::SetSliderOnCompleteAction>("SetSliderOnCompleteAction");
    c.Operation<&Loader::SetSliderUpdateAction>("SetSliderUpdateAction");
    c.Operation<&Loader::GetIsInit>("GetIsInit");
    c.Property<&Loader::isLoadComplete>("isLoadComplete");
    c.Operation<&Loader::SetImgBg>("SetImgBg");
    c.Operation<&Loader::SetImgBgGroup>("SetImgBgGroup");
}

namespace
{
/// Where the package has a file that is no bundle.
std::string StoredName(const std::string& file)
{
    return AssetConvertManager::Instance()->GetStreamingAssetsRecord(file);
}

// Expects the name that StoredName returns, not the one a caller passed in.
bool IsInPackage(const std::string& storedName)
{
    return XFileUtility::ExistResource(AssetDefine::streamingAssetsPath() + "/" + storedName);
}

void SetAnchors(RectTransform& rect, Vector2 min, Vector2 max, Vector2 pivot)
{
    rect.setAnchorMin(min);
    rect.setAnchorMax(max);
    rect.setPivot(pivot);
}
} // namespace

DefaultLoaderGUI* DefaultLoaderGUI::Instance()
{
    if (!s_DefaultLoaderGUI)
    {
        // If there is no such object, the screen is made without a parent.
        SceneObject* program = Scenes::FindObject("virad");
        SceneObject* object =
            MakePersistentObject("DefaultLoaderGUI", program ? program->transform() : nullptr);
        object->transform()->setLocalPosition({-5000, -5000, -5000});
        s_DefaultLoaderGUI = object->AddComponent<DefaultLoaderGUI>();
    }
    return s_DefaultLoaderGUI;
}

void DefaultLoaderGUI::Open(Action<>)
{
    // A screen that is already open is left as it is, so nothing is loaded twice.
    if (!Instance()->isOpen())
        Instance()->Load();
}

void DefaultLoaderGUI::Close()
{
    if (Instance()->isOpen())
        Instance()->Unload();
}

void DefaultLoaderGUI::Load()
{
    m_view = LaunchView::Open(s_AssetName, "DefaultLoaderGUI", transform());
    if (!isOpen())
        return;
    try
    {
        Bind();
    }
    catch (const std::exception& error)
    {
        XLogger::WARNING_Format("DefaultLoaderGUI::Load . {0}", error.what());
        // Bind sets isInit last, so after a failure it is still false and the operations that test
        // it do nothing.
        m_view.Close(true);
        return;
    }
    AddVideoPlayer();
    ShowChosenPictures();
    StartSlideshow();
    // Has to follow Bind, since SetSliderState returns at once while isInit is false.
    SetSliderState(!GameSdkData::IsIosVerify());
}

void DefaultLoaderGUI::Bind()
{
    Transform& root = *m_view.object->transform();
    progressSlider = m_view.Get<Slider>("Canvas/Slider");
    progressText = m_view.Get<Text>("Canvas/progressText");
    contentText = m_view.Get<Text>("Canvas/Text");
    verText = m_view.Get<Text>("Canvas/Text_ver");
    descText = m_view.Get<Text>("Canvas/descText");
    m_image = m_view.Get<Image>("Canvas/Image_bg1");
    // The pictures sought with FindComponent may be missing from a view, so they are tested before
    // use. What comes from Get is used without a test.
    m_image2 = EngineExtension::FindComponent<Image>(root, "Canvas/Image_bg2");
    m_imageTitle = EngineExtension::FindComponent<Image>(root, "Canvas/Image_bg1_title");
    m_imageTitle2 = EngineExtension::FindComponent<Image>(root, "Canvas/Image_bg2_title");
    m_imageTitle3 = EngineExtension::FindComponent<Image>(root, "Canvas/Image_bg3_title");
    m_imageTitle4 = EngineExtension::FindComponent<Image>(root, "Canvas/Image_bg4_title");

    // The loading video comes without the wider margin.
    EngineExtension::TryAddComponent<XImageAdapt>(*m_image->sceneObject())->specialScale =
        isEnterGame || !IsInPackage(StoredName(s_loadingCgName));
    if (m_image2)
    {
        RectTransform& rect = *m_image2->rectTransform();
        SetAnchors(rect, Vector2(0.5f), Vector2(0.5f), Vector2(0.5f));
        rect.setSizeDelta({1280, 720});
        rect.SetLocal(c_zero, c_identity, c_one);
        EngineExtension::TryAddComponent<XImageAdapt>(*m_image2->sceneObject())->specialScale = true;
    }

    // Compares the screen's shape with 16:9, where the factor is 1. At 1024 by 768 it is 0.75 /
    // 0.5625, about 1.33, and the titles grow; at 2400 by 1080 it is 0.8 and they shrink.
    const float narrowness = (Screen::size().y / Screen::size().x) / 0.5625f;
    for (const Ref<Image>& title : {m_imageTitle, m_imageTitle4})
        if (title)
            title->transform()->setLocalScale(Vector3(narrowness));
    if (m_imageTitle2)
    {
        RectTransform& rect = *m_imageTitle2->rectTransform();
        // Anchor and pivot both sit at the middle of the lower edge, so the picture's bottom lies
        // 105 units above that of its parent.
        SetAnchors(rect, {0.5f, 0}, {0.5f, 0}, {0.5f, 0});
        rect.setAnchoredPosition({0, 105});
    }
    if (m_imageTitle3)
    {
        RectTransform& rect = *m_imageTitle3->rectTransform();
        rect.setLocalScale(c_one);
        // Lifts the picture by half its height and keeps its x: a height of 300 gives a y of 150.
        rect.setLocalPosition({rect.localPosition().x, rect.size().y / 2, 0});
    }

    m_Camera = m_view.object->GetComponentInChildren<Camera>();
    if (m_Camera)
        m_Camera->depth = 99;
    if (auto* second = EngineExtension::FindComponent<Camera>(root, "ui_jiazaiye_stand/Camera"))
    {
        // One less than the main camera's 99, so this camera draws first and the main one over it.
        second->depth = 98;
        EngineExtension::TryAddComponent<CameraNotFog>(*second->sceneObject());
    }
    isInit = true;
}

void DefaultLoaderGUI::AddVideoPlayer()
{
    SceneObject* object = SceneObject::Make("ViderPlayer", m_view.Get<SceneObject>("Canvas")->transform());
    object->setLayer(Layers::c_ui);
    auto* rect = object->AddComponent<RectTransform>();
    // Anchors from 0 to 1 with zero offsets make the video fill the canvas at any size.
    SetAnchors(*rect, Vector2(0), Vector2(1), Vector2(0.5f));
    rect->setOffsetMin(Vector2(0));
    rect->setOffsetMax(Vector2(0));
    // The first sibling is drawn first, which puts the video behind the pictures.
    rect->SetAsFirstSibling();
    m_videoplayer = object->AddComponent<XVideoPlayer>();
}

void DefaultLoaderGUI::Unload()
{
    // Routines and the timer end before the view does, so that none of them goes on with widgets
    // that are gone.
    StopAllRoutines();
    // The exchange leaves -1, which stands for no timer, so a later Unload does not delete the
    // same one again.
    TimerManager::DelTimer(std::exchange(m_timerId, -1));
    m_playIndex = -1;
    // With the view go its tweens and every reference into it.
    m_view.Close(true);
    isInit = false;
    // Has to wait until the view is closed, because it could still be showing these pictures.
    ReleaseChosenPictures();
    ReleaseGroup();
    spriteAssetName.clear();
    // The actions are dropped without being raised: a movement cut short by closing does not count
    // as finished.
    SliderDOValueOnCompleteAction = nullptr;
    SliderDOValueUpdateAction = nullptr;
    onComplete = nullptr;
}

void DefaultLoaderGUI::SetProgress(float v, float time)
{
    DefaultLoaderGUI* self = Instance();
    Ref<Slider> bar = self->progressSlider;
    if (!bar)
        return;
    // Ends a movement still under way, or two tweens would pull the bar towards different values.
    Tweens::Kill(bar);
    if (time <= 0)
    {
        // Without a time the bar jumps. The update action hears of it, but the completion action
        // is not raised and stays for the next timed movement.
        bar->setValue(v);
        self->OnBarMoved();
        return;
    }
    // The start is read from the bar itself, so a new movement goes on from where the last one was
    // stopped.
    Ref<Tween> movement = Tweens::Number(
        bar, [bar] { return bar->value(); },
        [bar](double value) { bar->setValue(static_cast<float>(value)); }, v, time);
    movement->setKey(bar);
    movement->onUpdate.Add(self, &DefaultLoaderGUI::OnBarMoved);
    movement->onComplete.Add(self, &DefaultLoaderGUI::OnBarArrived);
}

void DefaultLoaderGUI::ShowCounter()
{
    // The cast cuts the fraction off, so 0.459 reads 45/100 and 0.999 still reads 99/100; the full
    // 100 appears only when the bar has arrived.
    progressText->setText(Format("{0}/100", static_cast<int>(progressSlider->value() * 100)));
}

void DefaultLoaderGUI::OnBarMoved()
{
    ShowCounter();
    SliderDOValueUpdateAction.Raise(progressSlider->value());
}

// Taking the actions out of the member before raising them makes them count for one movement only.
void DefaultLoaderGUI::OnBarArrived()
{
    // What it calls may set the next one. The launcher's closes the screen, even after a script's has failed.
    std::exchange(SliderDOValueOnCompleteAction, {}).Raise();
}

// Ignoring a null line lets the text operations be called before a view has been bound.
static void SetLine(const Ref<Text>& line, const std::string& content)
{
    if (line)
        line->setText(content);
}

void DefaultLoaderGUI::SetContenText(const std::string& content)
{
    SetLine(Instance()->contentText, content);
}

void DefaultLoaderGUI::SetVerText(const std::string& content)
{
    SetLine(Instance()->verText, content);
}

void DefaultLoaderGUI::SetDescText(const std::string& content)
{
    SetLine(Instance()->descText, content);
}

void DefaultLoaderGUI::SetText(const std::string& textPath, const std::string& content)
{
    // The path is looked up afresh at each call; one that leads to no text ends in SetLine without
    // effect.
    if (Instance()->isOpen())
        SetLine(EngineExtension::FindComponent<Text>(*Instance()->m_view.object->transform(), textPath),
                content);
}

void DefaultLoaderGUI::SetSliderState(bool active)
{
    DefaultLoaderGUI* self = Instance();
    if (!self->isInit)
        return;
    if (active)
    {
        // Showing the bar also starts it again from 0. ShowCounter is called directly, so the
        // scripts' update action is not raised for this.
        self->progressSlider->setValue(0);
        self->ShowCounter();
    }
    else
        EngineExtension::SetActiveChild(*self->m_view.object->transform(), "Canvas/Background", false);
    for (const Ref<Component>& part :
         {Ref<Component>(self->progressSlider), Ref<Component>(self->progressText),
          Ref<Component>(self->descText), Ref<Component>(self->contentText)})
        part->sceneObject()->SetActive(active);
}

void DefaultLoaderGUI::PlayVideo(const std::string& fileName, bool isLoop, XVideoPlayer::PathType pathType)
{
    DefaultLoaderGUI* self = Instance();
    Ref<XVideoPlayer> player = self->m_videoplayer;
    if (!player)
        return;
    // Stays the given name for a bundle and becomes the stored name otherwise. Both checks come
    // before the player is touched, so a missing video leaves it as it was.
    std::string name = fileName;
    if (pathType == XVideoPlayer::PathType::AssetBundle)
    {
        // "intro.mp4" becomes "intro.bytes". A name without a dot is kept whole and gets the
        // ending added.
        const std::string asset = fileName.substr(0, fileName.rfind('.')) + ".bytes";
        if (AssetManager::Instance()->options().GetAssetPathAtName(asset).empty())
            return;
    }
    else if (name = StoredName(fileName); !IsInPackage(name))
        return;
    XLogger::INFO_Format("DefaultLoaderGUI::PlayVideo {0} {1}", fileName,
                         static_cast<std::int32_t>(pathType));
    player->SetVolume(0);
    if (player->videoPlayer())
        player->videoPlayer()->setTargetCamera(self->m_Camera);
    player->isLoop = isLoop;
    player->pathType = pathType;
    // Removing first keeps a single listener however often PlayVideo is called, so one ready video
    // starts one fade.
    player->onReady.Remove(self, &DefaultLoaderGUI::OnVideoReady);
    player->onReady.Add(self, &DefaultLoaderGUI::OnVideoReady);
    // Keeps what follows the last slash: "video/a.mp4" gives "a.mp4". Without a slash rfind
    // returns npos, and adding 1 wraps to 0, which keeps the whole name.
    player->setFileName(name.substr(name.rfind('/') + 1));
    player->PlayerPlay();
}

void DefaultLoaderGUI::OnVideoReady()
{
    // The video lies behind the picture. A small update is over before it is seen, so that it does not just flash.
    constexpr float c_patience = 0.5f, c_fade = 0.5f;
    // With the delay below, the picture is gone one second after the video is ready: half a second
    // of waiting and half a second of fading.
    m_reveal = Tweens::Alpha(*m_image, 0, c_fade);
    m_reveal->delay = c_patience;
    m_reveal->setKey(m_videoplayer);
    m_reveal->onComplete = [image = m_image] { image->setEnabled(false); };
}

void DefaultLoaderGUI::PauseVideo()
{
    DefaultLoaderGUI* self = Instance();
    Ref<XVideoPlayer> player = self->m_videoplayer;
    if (!player)
        return;
    // Comes first, so that a video that gets ready late cannot start the fade once the picture is
    // back.
    player->onReady.Remove(self, &DefaultLoaderGUI::OnVideoReady);
    if (player->videoPlayer())
        player->videoPlayer()->setTargetCamera(nullptr);
    player->setFileName("");
    player->PlayerPause();
    // The fade has to end before the alpha is restored, or it would lower it again.
    if (self->m_reveal)
        std::exchange(self->m_reveal, nullptr)->Kill();
    Color color = self->m_image->color();
    color.a = 1;
    self->m_image->setColor(color);
    // A fade that ran to its end has switched the picture off, so alpha alone would not bring it
    // back.
    self->m_image->setEnabled(true);
}

// An action given while no view is bound is dropped, not kept for the next opening. Otherwise it
// joins those already waiting.
void DefaultLoaderGUI::SetSliderOnCompleteAction(Action<> action)
{
    if (GetIsInit())
        Instance()->SliderDOValueOnCompleteAction.Add(action);
}

void DefaultLoaderGUI::SetSliderUpdateAction(Action<float> action)
{
    if (GetIsInit())
        Instance()->SliderDOValueUpdateAction.Add(action);
}

bool DefaultLoaderGUI::GetIsInit()
{
    return Instance()->isInit;
}

// Asks for the view's bundle, not for isInit, so it does not tell whether the widgets are bound.
bool DefaultLoaderGUI::isLoadComplete()
{
    return Instance()->m_view.bundle != nullptr;
}
