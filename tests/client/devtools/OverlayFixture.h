/*
 * Gives the overlay tests the real interface templates and the means to walk through them. SetUp
 * puts the built-in prefabs into a bundle and installs it for Resources; a test then opens the
 * profiler window, goes down to a page by its path and reads or clicks what it finds there.
 * Opening and clicking run frames themselves, so callers can look at the result at once. A wrong
 * path throws instead of returning null.
 */
#pragma once

#include "client/core/EngineExtension.h"
#include "client/devtools/profiler/XProfiler.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/views/XViewport.h"
#include "engine/assets/Resources.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "tests/client/PackageAssets.h"

/// The overlay with the templates that the package has.
class OverlayTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        std::vector<ContentFile> files;
        // The path is relative, so the tests must run from the directory that holds "content"; if
        // it is missing, the iterator throws.
        for (const auto& entry : std::filesystem::directory_iterator("content/builtin"))
            if (entry.path().extension() == ".prefab")
                files.push_back({entry.path().filename(), *Files::ReadText(entry.path())});
        Resources::Use(OpenBundle(files, "builtin"));
    }
    void TearDown() override
    {
        PackageAssetsTest::TearDown();
        // Resources is shared between tests. The bundle is taken away after the base has cleaned
        // up, so it is still there while that happens.
        Resources::Use(nullptr);
    }

    template <class T>
    static T& At(const SceneObject* object, std::string_view path)
    {
        // A null object counts as nothing found, so a failed lookup of the parent also ends in the
        // exception with the path.
        T* found = object ? EngineExtension::FindComponent<T>(*object->transform(), path) : nullptr;
        if (!found)
            throw std::runtime_error("nothing at " + std::string(path));
        return *found;
    }
    void Click(Button& button)
    {
        PointerEvent click;
        // The handler is called directly, without looking for what lies under the pointer, so a
        // covered button can be clicked too.
        button.OnPointerClick(click);
        Step();
    }
    void Open()
    {
        // Both steps are skipped when already done, so a test may call this again with the window
        // open.
        if (!Scenes::FindComponent<XProfiler>())
            XProfiler::ActivedProfiler(true);
        if (!Scenes::FindComponent<XProfiler>()->isShown())
            Scenes::FindComponent<XProfiler>()->ShowView();
        Steps(3);
    }
    /// The object of a page, once its tab was chosen; sub-pages by "asset/AssetBundlePage".
    SceneObject* OpenPage(const std::string& path)
    {
        Open();
        SceneObject* page =
            Scenes::FindObject("XProfiler(Clone)")->transform()->Find("Canvas/Root")->sceneObject();
        // For "AssetPage/AssetBundlePage" end is 9, then start is 10 and end is 25, the length;
        // start becomes 26 and the loop stops. Each page found is where the next name is looked
        // up.
        for (std::size_t start = 0, end; start < path.size(); start = end + 1)
        {
            end = std::min(path.find('/', start), path.size());
            const std::string name = path.substr(start, end - start);
            auto& pages = At<XGUI::XViewport>(page, "Viewport");
            pages.setActiveView(name);
            // A page's object may appear some frames after its view was made active.
            StepUntil([&] { return pages.GetViewInfo(name)->m_GameObject; });
            page = pages.GetViewInfo(name)->m_GameObject;
            Steps(3);
        }
        return page;
    }
    /// The cells of each row, as shown.
    static std::vector<std::string> Rows(const SceneObject* page, std::string_view list)
    {
        std::vector<std::string> rows;
        for (const auto& [index, item] : At<XGUI::XListView>(page, list).listItems())
        {
            std::string row;
            // Cells are joined as "a | b". The separator depends on the row having text, so an
            // empty first cell leaves no mark.
            item->gameObject()->ForEachInChildren<Text>(false, [&](Text& cell)
                                                        { row += (row.empty() ? "" : " | ") + cell.text(); });
            rows.push_back(row);
        }
        return rows;
    }
};
