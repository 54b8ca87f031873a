#include "engine/ui/UIRebuild.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FontUse.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectMask.h"

namespace
{
std::vector<Ref<Graphic>> s_marked;
std::vector<Ref<Graphic>> s_building;

const AtStart s_added = []
{
    Frame::Add(Phase::Layout, &UIRebuild::Run);
    Frame::Add(Phase::Reset, [] { s_marked.clear(); });
};
} // namespace

void UIRebuild::Add(Graphic& graphic)
{
    s_marked.emplace_back(&graphic);
}

void UIRebuild::BuildMarked()
{
    s_building.swap(s_marked);
    for (std::size_t i = 0; i < s_building.size(); ++i)
        if (Graphic* graphic = s_building[i])
            graphic->Rebuild();
    s_building.clear();
}

void UIRebuild::Run()
{
    // Cameras may have moved since the frame began.
    const auto& roots = Canvas::roots();
    for (std::size_t i = 0; i < roots.size(); ++i)
        roots[i]->Follow();
    Layout::RebuildMarked();
    RectMask::ClipAll();

    BuildMarked();
    // A text may have found the atlas full, and emptied it under the others. Each round makes large ones smaller.
    constexpr int c_maxRounds = 8;
    for (int round = 0; round < c_maxRounds && FontUse::MarkStale(); ++round)
        BuildMarked();
}
