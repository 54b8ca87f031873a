// The loading screen's pictures: those that scripts choose, and its slideshows.

#include "client/assets/AssetCache.h"
#include "client/assets/AssetConvertManager.h"
#include "client/assets/AssetUtility.h"
#include "client/core/Split.h"
#include "client/core/TimerManager.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/gui/screen/XImageAdapt.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"

#include <charconv>
#include <cmath>

using namespace AssetManagement;

namespace
{
// White with no opacity, so the colours of a picture stay true while it fades in.
constexpr Color color_alpha{1, 1, 1, 0}; ///< from which a picture fades in
// Has to stay longer than the one-second fade in ShowNextOfGroup, which would otherwise be cut off
// by the next picture.
constexpr float c_groupSeconds = 2;

// Sets the colour each time, since an earlier fade may have left the image transparent.
void Show(Image& image, Sprite* picture, Color color = c_white)
{
    image.sceneObject()->SetActive(true);
    image.setSprite(picture);
    image.setColor(color);
}

// The error text is dropped here, so callers learn of a failure from the empty reference and must
// test it.
Ref<Sprite> ReadPackagePicture(const std::string& name)
{
    std::string error;
    return XFileUtility::ReadStreamingImgEx(AssetConvertManager::Instance()->GetStreamingAssetsRecord(name),
                                            error);
}

/// "3,-4.5"
std::optional<Vector2> ReadPlace(std::string_view text)
{
    std::vector<std::string_view> parts = Split(text, ',');
    Vector2 place{0};
    // Parts after the second are ignored: "3,-4.5,9" gives the same place as "3,-4.5".
    if (parts.size() < 2)
        return {};
    for (int axis = 0; axis < 2; ++axis)
    {
        const char* end = parts[axis].data() + parts[axis].size();
        const auto read = std::from_chars(parts[axis].data(), end, place[axis]);
        // from_chars takes no leading space, so "3, -4.5" is refused, while text behind a number
        // goes unnoticed. It does read "inf" and "nan", hence the test for finite values.
        if (read.ec != std::errc() || !std::isfinite(place[axis]))
            return {};
    }
    return place;
}
} // namespace

// Loading and releasing both go through this table, so a picture added here takes part in both.
// For the name "a" the files are "a_title.png", "a_careertitle.png", "a.png" and so on, loaded in
// this order.
const std::array<DefaultLoaderGUI::Slot, 6> DefaultLoaderGUI::c_slots = {{
    {"_title.png", &DefaultLoaderGUI::curTitleSprite},
    {"_careertitle.png", &DefaultLoaderGUI::curNamedesSprite},
    {".png", &DefaultLoaderGUI::curSprite},
    {"_centertitle.png", &DefaultLoaderGUI::curCenterSprite},
    {"_righttitle.png", &DefaultLoaderGUI::curRightSprite},
    {"_lefetoptitle.png", &DefaultLoaderGUI::curLeftTopSprite},
}};

// Leaves the slot empty. While the screen is open the picture is kept in m_released, because an
// image may still be showing it; once the screen is closed the whole list goes, with what earlier
// calls put there.
void DefaultLoaderGUI::Release(Picture& picture)
{
    if (picture)
        m_released.push_back(std::exchange(picture, nullptr));
    if (!isOpen())
        m_released.clear();
}

void DefaultLoaderGUI::SetImgBg(const std::string& name, const std::string& tran, Action<> onComplete)
{
    DefaultLoaderGUI* self = Instance();
    self->ReleaseChosenPictures();
    // Must come before the new routine starts, or an earlier load would go on filling the slots
    // with pictures of the old name. It ends the package slideshow's routines too.
    self->StopAllRoutines();
    if (name.empty() || name == "default")
    {
        self->spriteAssetName = "default";
        // The callback of a request that was overtaken is dropped without being called, here as
        // well as below.
        self->onComplete = nullptr;
        onComplete();
        return;
    }
    self->spriteAssetName = name;
    self->onComplete = std::move(onComplete);
    // An empty text keeps the place that an earlier call has set.
    if (!tran.empty())
        self->tran = tran;
    if (self->m_image2)
        self->m_image2->sceneObject()->SetActive(false);
    self->StartRoutine(self->LoadChosenPictures(name));
}

// Takes the name by value, as the routine outlives the call that started it. The pictures load one
// after another, and a slot that stays empty does not stop the rest.
Ref<Routine> DefaultLoaderGUI::LoadChosenPictures(std::string name)
{
    for (const Slot& slot : c_slots)
    {
        const std::string asset = name + slot.ending; // the compiler frees temporaries of a wait twice
        co_await (this->*slot.sprite).Load(asset);
    }
    // The member is emptied before the call, so the callback may itself choose a new picture and
    // set a new callback without losing it.
    std::exchange(onComplete, {})();
}

void DefaultLoaderGUI::ReleaseChosenPictures()
{
    for (const Slot& slot : c_slots)
        Release(this->*slot.sprite);
}

void DefaultLoaderGUI::ShowChosenPictures()
{
    // Hidden first, so that no title of the previous choice stays where the new one has none. The
    // main image is not among them and keeps its picture if the new choice brings none.
    for (const Ref<Image>& image : {m_image2, m_imageTitle, m_imageTitle2, m_imageTitle3, m_imageTitle4})
        if (image)
            image->sceneObject()->SetActive(false);
    if (spriteAssetName == "default")
        return;
    if (curSprite)
        Show(*m_image, curSprite);
    if (m_imageTitle && curTitleSprite)
        Show(*m_imageTitle, curTitleSprite);
    // For pictures that appear in their own size; the main picture and the first title keep the
    // size that their images have.
    auto showWhole = [](const Ref<Image>& image, Sprite* picture)
    {
        if (!image || !picture)
            return;
        Show(*image, picture);
        image->SetNativeSize();
    };
    showWhole(m_imageTitle2, curCenterSprite);
    showWhole(m_imageTitle3, curRightSprite);
    showWhole(m_imageTitle4, curLeftTopSprite);
    if (m_image2 && curNamedesSprite)
    {
        // It would make a full-screen picture of it in its first frame.
        m_image2->GetComponent<XImageAdapt>()->setEnabled(false);
        PlaceSecondPicture();
        showWhole(m_image2, curNamedesSprite);
    }
}

void DefaultLoaderGUI::PlaceSecondPicture()
{
    // A text that cannot be read, such as "3;4" with its single part, gives the fixed place. An
    // empty one leaves the image where it is.
    if (!tran.empty())
        m_image2->rectTransform()->setAnchoredPosition(ReadPlace(tran).value_or(Vector2(17, -69)));
}

void DefaultLoaderGUI::StartSlideshow()
{
    const XConfig* config = XConfig::s_DefaultConfig;
    if (isEnterGame && !m_ABHeadTailImgs.empty())
    {
        if (m_image2)
        {
            // Each picture fades in over the last one.
            m_image2->GetComponent<XImageAdapt>()->setEnabled(true);
            m_image2->transform()->setSiblingIndex(m_image->transform()->siblingIndex());
        }
        // Shows a picture at once instead of waiting for the timer.
        ShowNextOfGroup();
        m_timerId = TimerManager::AddTimer({this, &DefaultLoaderGUI::ShowNextOfGroup}, c_groupSeconds, 0);
    }
    else if (!isEnterGame && config && !config->m_startLoadImgs.empty())
    {
        // Active but invisible, without a picture.
        if (m_image2)
            Show(*m_image2, nullptr, color_alpha);
        // Pictures and titles run as two routines side by side, each with its own copy of the
        // names and its own pace.
        StartRoutine(ShowPackagePictures(config->m_startLoadImgs));
        if (m_imageTitle4)
            StartRoutine(ShowPackageTitles(config->m_startLoadImgs));
    }
}

Ref<Routine> DefaultLoaderGUI::ShowPackagePictures(std::vector<std::string> names)
{
    for (const std::string& name : names)
    {
        XLogger::INFO_Format("AgentLoadUI {0}", name);
        Ref<Sprite> picture = ReadPackagePicture(name);
        // A missing picture takes no time: the one before it simply stays.
        if (!picture)
            continue;
        XLogger::INFO_Format("OnSwithUI {0}", name);
        Show(*m_image, picture);
        // Compares addresses, not texts, so a name that equals the last one still gets its seven
        // seconds. Three pictures appear after 0, 7 and 14 seconds, and the third one stays.
        if (&name != &names.back())
            co_await Seconds(7);
    }
}

Ref<Routine> DefaultLoaderGUI::ShowPackageTitles(std::vector<std::string> names)
{
    for (const std::string& name : names)
    {
        XLogger::INFO_Format("AgentLoadUITitle {0}", "title_" + name);
        Ref<Sprite> title = ReadPackagePicture("title_" + name);
        if (title)
        {
            Show(*m_imageTitle4, title);
            m_imageTitle4->SetNativeSize();
        }
        else
            m_imageTitle4->sceneObject()->SetActive(false);
        // Unlike a missing picture, a missing title takes its second too, with the image hidden. A
        // title that is there and comes last ends the routine at once.
        if (!title || &name != &names.back())
            co_await Seconds(1);
    }
}

void DefaultLoaderGUI::SetImgBgGroup(const std::vector<std::string>& names, Action<> onComplete)
{
    DefaultLoaderGUI* self = Instance();
    // The old group goes first, since LoadGroup adds to the same list.
    self->ReleaseGroup();
    // Elsewhere, since a newly chosen picture ends all that runs here.
    TimerManager::AddCoroutine(self->LoadGroup(names, std::move(onComplete)));
}

Ref<Routine> DefaultLoaderGUI::LoadGroup(std::vector<std::string> names, Action<> onComplete)
{
    for (const std::string& name : names)
    {
        Picture picture;
        const std::string asset = name + ".png";
        co_await picture.Load(asset);
        // Leaves out pictures that failed to load and those already in the group: if the names
        // "a", "b", "a" give two different sprites, the group has two entries.
        if (picture &&
            std::ranges::find(m_ABHeadTailImgs, picture.get(), &Picture::get) == m_ABHeadTailImgs.end())
            m_ABHeadTailImgs.push_back(std::move(picture));
    }
    onComplete();
}

void DefaultLoaderGUI::ReleaseGroup()
{
    // The list is emptied before its pictures are released, so ShowNextOfGroup finds nothing to
    // show until new ones have loaded.
    for (Picture& picture : std::exchange(m_ABHeadTailImgs, {}))
        Release(picture);
}

void DefaultLoaderGUI::ShowNextOfGroup()
{
    if (m_ABHeadTailImgs.empty())
        return;
    // The remainder also brings an index left from a larger group back into range: after index 4,
    // a group of two goes on with 5 % 2 = 1.
    m_playIndex = (m_playIndex + 1) % static_cast<std::int32_t>(m_ABHeadTailImgs.size());
    const Ref<Sprite> picture = m_ABHeadTailImgs[m_playIndex].get();
    auto putBehind = [back = m_image2, picture]
    {
        if (back)
            Show(*back, picture);
    };
    // A fade still under way would go on changing the alpha of the new picture.
    Tweens::Kill(m_image);
    // The first picture of a round appears at once. The others start transparent over the last
    // one, which putBehind has left on the second image, and are put there themselves when their
    // fade is done.
    Show(*m_image, picture, m_playIndex == 0 ? c_white : color_alpha);
    if (m_playIndex == 0)
        putBehind();
    else
        Tweens::Alpha(*m_image, 1, 1)->onComplete = putBehind;
}
