#include "client/devtools/profiler/XProfilerDownloadDetails.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/BackgroundDownloadMultiQueue.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/core/XUtility.h"
#include "engine/device/Screen.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

using namespace AssetManagement;
using Details = XProfilerDownloadDetails;
using FileStruct = XAssetsFiles::FileStruct;

REGISTER(XProfilerDownloadDetails, Component)
{
#define PART(name) c.Field<&Details::name>(#name)
    PART(btnLabel);
    PART(btnLabel2);
    PART(root);
    PART(drag);
    PART(listTs);
    PART(toggleGroup);
    PART(listGroup);
    PART(detailsList);
    PART(downGroupList);
    PART(toggles);
    PART(testLoadToggle);
    PART(unState);
    PART(unNum);
#undef PART
}

namespace
{
constexpr Color c_green(0, 1, 0, 1), c_grey(0.5f, 0.5f, 0.5f, 1), c_red(1, 0, 0, 1), c_cyan(0, 1, 1, 1);
constexpr Color c_yellow(1, 0.92156863f, 0.015686275f, 1);

template <class Map>
std::vector<std::string> KeysOf(const Map& map)
{
    std::vector<std::string> keys;
    for (const auto& [key, value] : map)
        keys.push_back(key);
    return keys;
}

void SetText(SceneObject& row, std::string_view child, const std::string& text)
{
    if (const Transform* at = row.transform()->Find(child))
        if (Text* label = at->GetComponent<Text>())
            label->setText(text);
}

void Redraw(XGUI::XListView* list, std::size_t count)
{
    if (!list)
        return;
    list->setDataCount(static_cast<int>(count));
    list->ForceRefresh();
}
} // namespace

void Details::Start()
{
    if (!root || !drag || !toggleGroup || !listGroup || !detailsList || !downGroupList || !listTs ||
        !btnLabel || !btnLabel2 || !unNum || !unState)
    {
        Log::Error("XProfilerDownloadDetails: its template lacks a part");
        return setEnabled(false);
    }
    detailsList->onUpdateRenderer()->AddListener(this, &Details::FillRow);
    downGroupList->onUpdateRenderer()->AddListener(this, &Details::FillGroup);
    ShowList(false);
    drag->onDrag.Add(this, &Details::OnDragged);
    drag->onClick->AddListener(this, &Details::ToggleList);
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(toggles.size()); ++i)
        if (const Ref<Toggle>& toggle = toggles[static_cast<std::size_t>(i)])
            toggle->onValueChanged->AddListener(
                [self = Ref<Details>(this), i](bool isOn)
                {
                    if (self && isOn)
                        self->SelectView(i);
                });
    SelectView(Downloads);
    if (testLoadToggle)
        testLoadToggle->onValueChanged->AddListener(&Details::SetLoadTest);
}

void Details::OnEnable()
{
    StartRoutine(RefreshCoroutine()); // it ends whenever the overlay is switched off
}

void Details::OnDragged(PointerEvent* event)
{
    root->setPosition(root->position() + Vector3(event->delta, 0));
}

void Details::ShowList(bool shown)
{
    if (std::exchange(isShowList, shown) == shown)
        return;
    for (const Ref<CanvasGroup>& group : {toggleGroup, listGroup})
    {
        group->alpha = shown ? 1 : 0;
        group->setInteractable(shown);
        group->blocksRaycasts = shown;
    }
}

void Details::SelectView(std::int32_t view)
{
    selectIndex = view;
    const bool isList = view == Errors || view == Aborted || view == Finished;
    detailsList->sceneObject()->SetActive(isList);
    downGroupList->sceneObject()->SetActive(view == Groups);
    resultKeys.clear();
    if (const AssetDownloadManager* manager = AssetDownloadManager::Instance())
        resultKeys = view == Errors     ? KeysOf(manager->AllError())
                     : view == Aborted  ? KeysOf(manager->Aborting())
                     : view == Finished ? manager->alreadyDownlaod()
                                        : std::vector<std::string>();
    if (isList)
        Redraw(detailsList, resultKeys.size());
    if (view == Groups)
        Redraw(downGroupList, BackgroundDownloadMultiQueue::Instance()->allGroups().size());
}

Ref<Routine> Details::RefreshCoroutine()
{
    for (;;)
    {
        co_await Seconds(1);
        Refresh();
    }
}

void Details::Refresh()
{
    const AssetDownloadManager* manager = AssetDownloadManager::Instance();
    if (!manager || !AssetManager::Instance()->isInitialized())
        return;
    btnLabel->setText(Format("{0}/{1}  {2}/s", manager->DownloadingKeys().size(),
                             manager->MaxDownLoaderCount(), XUtility::FormatBytes(manager->secondByte())));
    btnLabel2->setText(
        Format("{0}/{1}", manager->downloadTotalCount(), XUtility::FormatBytes(manager->totalByteSize())));
    if (selectIndex == Groups)
        Redraw(downGroupList, BackgroundDownloadMultiQueue::Instance()->allGroups().size());
}

void Details::FillRow(Item* item)
{
    const auto index = static_cast<std::size_t>(item->index());
    if (!item->gameObject() || index >= resultKeys.size())
        return;
    const std::string& key = resultKeys[index];
    const AssetDownloadManager* manager = AssetDownloadManager::Instance();
    std::string text;
    if (selectIndex == Finished)
        text = key;
    else if (selectIndex == Errors && manager && manager->AllError().contains(key))
        text = manager->AllError().at(key);
    else if (selectIndex == Aborted && manager && manager->Aborting().contains(key))
        text = manager->Aborting().at(key)->WebUrl();
    SetText(*item->gameObject(), "Text", text);
}

void Details::FillGroup(Item* item)
{
    const BackgroundDownloadMultiQueue& queue = *BackgroundDownloadMultiQueue::Instance();
    const auto index = static_cast<std::size_t>(item->index());
    if (!item->gameObject() || index >= queue.allGroups().size())
        return;
    const DownloadGroup& group = *queue.allGroups()[index];
    SceneObject& row = *item->gameObject();
    SetText(row, "Text",
            Format("分组:{0} {1}/{2}", group.donwloadtag, group.donwloadedFileCount, group.totalFileCount));
    SetText(row, "Textsize",
            XUtility::FormatBytes(group.donwloadedBtyes) + " / " + XUtility::FormatBytes(group.totalBytes));
    if (const Transform* slider = row.transform()->Find("Slider"))
        slider->GetComponent<Slider>()->setValue(
            group.donwloadedBtyes > 0
                ? static_cast<float>(double(group.donwloadedBtyes) / double(group.totalBytes))
                : 0);
    const FileStruct* file = queue.currentFS();
    const bool isRunning = file && file->tag == group.donwloadtag;
    if (const Transform* light = row.transform()->Find("Imagestate"))
        light->GetComponent<::Image>()->setColor(isRunning ? c_green : c_grey);
    SetText(row, "Textcurr", isRunning ? file->path : "--");
}

void Details::Update()
{
    // An overlay measures in pixels from below, the immediate elements from above.
    const std::array<Vector3, 4> corners = listTs->worldCorners();
    const Vector3 &lower = corners[0], &upper = corners[2];
    listRect = {lower.x, static_cast<float>(Screen::height()) - upper.y, upper.x - lower.x,
                upper.y - lower.y};
    if (!AssetBundleManager::Instance())
        return; // there are no assets yet
    const AssetManager& manager = *AssetManager::Instance();
    unNum->setText(Format("{0}/{1} - {2}", manager.unloadResCount, manager.unloadBundleCount,
                          AssetManager::unloadBundleCountGC.stored()));
    unState->setColor(manager.isUnloadUnusedAssetsing        ? c_red
                      : manager.isStartUnloadUnusedCoroutine ? c_green
                                                             : c_grey);
}

void Details::OnGui()
{
    const bool isDrawn = selectIndex == Downloads || selectIndex == Loads;
    if (!isShowList || !isDrawn || !isActiveAndEnabled() || !AssetDownloadManager::Instance())
        return;
    const Color before = std::exchange(Gui::backgroundColor, Color(0, 0, 0, 0.3f));
    selectIndex == Downloads ? DrawDownloads() : DrawLoads();
    Gui::backgroundColor = before;
}

void Details::DrawRow(Color color, const std::string& figure, const std::string& name) const
{
    GuiStyle style = Gui::labelStyle();
    const float unit = static_cast<float>(Screen::height()) / 720;
    style.fontSize = static_cast<int>(unit * 15);
    const Color before = std::exchange(Gui::contentColor, color);
    Gui::BeginHorizontal();
    Gui::Label(figure, style, {unit * 180, 0}, m_white);
    Gui::Label(name, style);
    Gui::EndHorizontal();
    Gui::contentColor = before;
}

void Details::DrawDownloads() const
{
    const AssetDownloadManager& manager = *AssetDownloadManager::Instance();
    Gui::BeginArea(listRect);
    for (const std::string& key : manager.DownloadingKeys())
    {
        const auto found = manager.Downloading().find(key);
        if (found == manager.Downloading().end())
            continue;
        const AssetDownloader& download = *found->second;
        const Color color = download.isTimeout     ? c_red
                            : download.isBack      ? c_cyan
                            : download.IsLoading() ? c_green
                            : download.IsPause()   ? c_yellow
                                                   : Gui::contentColor;
        DrawRow(color,
                XUtility::FormatBytes(download.bytesReceived()) + "/" +
                    XUtility::FormatBytes(download.totalByteSize()) + " ",
                download.WebUrl());
    }
    Gui::EndArea();
}

void Details::DrawLoads() const
{
    const float half = listRect.height / 2;
    Gui::BeginArea({listRect.x, listRect.y, listRect.width, half});
    for (const auto& loaders = AssetManager::Instance()->assetLoader();
         const std::string& name : loaders.mList)
    {
        AssetInternalLoader& loader = *loaders[name];
        const bool isLoading = loader.asyncOperation();
        DrawRow(isLoading ? c_green : Gui::contentColor,
                Format("{0:N2}", isLoading ? loader.GetProgress() : 0), name);
    }
    Gui::EndArea();
    Gui::Image({listRect.x, listRect.y + half, listRect.width, 1}, m_white);
    Gui::BeginArea({listRect.x, listRect.y + half + 1, listRect.width, half - 1});
    for (const auto& loaders = AssetBundleManager::Instance()->AssetLoading();
         const std::string& name : loaders.mList)
    {
        AssetBundleLoader& loader = *loaders[name];
        DrawRow(loader.isLoading() ? c_green : Gui::contentColor, Format("{0:N2}", loader.GetProgress()),
                name);
    }
    Gui::EndArea();
}

/// Loads are slow and come one by one, so that the views of loading can be tried.
void Details::SetLoadTest(bool isOn)
{
    AssetBundleLoader::delayTest = isOn ? 5 : 0;
    GameLoaderOptions::MAX_ABLOADER_NUM = isOn ? 1 : -1;
}
