/*
 * Keeps one random entry of a list sounding after another. A PlayAudio call copies the list
 * through Take, which also decides whether the sound that plays now may go on. Otherwise PlayNext
 * draws an index with PickAny, PlayIndex stores it and starts the sound, and OnAllPlayEnd draws
 * again. The scripts' tables become name lists first and then take the same path. An index of -1
 * means that nothing is playable, and it ends in PlayIndex without a sound.
 */
#include "client/scene/sound/XAudioRandomCycleGroup.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

REGISTER(XAudioRandomCycleGroup, XAudioListGroup)
{
    using Group = XAudioRandomCycleGroup;
    // Overloads under one script name differ in their number of parameters: 4 or 5 here, 1 or 2
    // for PlayNext, 2 or 3 for PlayIndex.
    c.Operation<Overload<const LuaTable&, float, bool, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const LuaTable&, int, float, bool, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<&Group::IsValid>("IsValid");
    c.Operation<Overload<float>(&Group::PlayNext)>("PlayNext");
    c.Operation<Overload<int, float>(&Group::PlayNext)>("PlayNext");
    c.Operation<Overload<int, float>(&Group::PlayIndex)>("PlayIndex");
    c.Operation<Overload<int, int, float>(&Group::PlayIndex)>("PlayIndex");
}

namespace
{
// Drops the table's keys, so the indices of the list follow the order in which ForEach visits the
// values.
XAudioGroup::Names NamesIn(const LuaTable& table)
{
    XAudioGroup::Names names;
    table.ForEach<LuaValue, std::string>([&](const LuaValue&, const std::string& name)
                                         { names.push_back(name); });
    return names;
}
} // namespace

// Looks only at the text of the names: a list of "" and "a" passes, an empty list does not.
// PickAny is stricter and asks for the asset, so a valid list may still play nothing.
bool XAudioRandomCycleGroup::IsValid(const Names& assetNames) const
{
    return std::ranges::any_of(assetNames, [](const std::string& name) { return !name.empty(); });
}

bool XAudioRandomCycleGroup::Take(const Names& assetNames, bool isloop)
{
    for (const std::string& name : assetNames)
        AssetManagement::FindsAsset(name);
    m_AssetNames = assetNames;
    m_isLoop = isloop;
    // This pick serves the test below. When a new sound is due, PlayNext draws once more and
    // overwrites it.
    m_CurrPlayIndex = PickAny();
    return !HoldsCurrent();
}

// Collects the playable indices first and draws among those, so each has a place in the draw and
// no retry is needed. If only entries 0 and 2 of three are playable, the draw is between the two
// places of {0, 2}.
int XAudioRandomCycleGroup::PickAny() const
{
    std::vector<int> playable;
    for (int i = 0; IsInList(i); ++i)
        if (AssetManagement::AssetUtility::Contains(m_AssetNames[static_cast<std::size_t>(i)]))
            playable.push_back(i);
    return playable.empty()
               ? -1
               : playable[static_cast<std::size_t>(Random::Range(0, static_cast<int>(playable.size())))];
}

void XAudioRandomCycleGroup::PlayAudio(const Names& assetNames)
{
    PlayAudio(assetNames, 1, false, 0);
}

void XAudioRandomCycleGroup::PlayAudio(const Names& assetNames, float, bool isloop, float startDelay)
{
    if (Take(assetNames, isloop))
        PlayNext(startDelay);
}

void XAudioRandomCycleGroup::PlayAudio(const Names& assetNames, int cguid, float, bool isloop,
                                       float startDelay)
{
    if (Take(assetNames, isloop))
        PlayNext(cguid, startDelay);
}

void XAudioRandomCycleGroup::PlayAudio(const LuaTable& tab, float volume, bool isloop, float startDelay)
{
    PlayAudio(NamesIn(tab), volume, isloop, startDelay);
}

void XAudioRandomCycleGroup::PlayAudio(const LuaTable& tab, int cguid, float volume, bool isloop,
                                       float startDelay)
{
    PlayAudio(NamesIn(tab), cguid, volume, isloop, startDelay);
}

void XAudioRandomCycleGroup::PlayNext(float delay)
{
    PlayIndex(PickAny(), delay);
}

void XAudioRandomCycleGroup::PlayNext(int cguid, float delay)
{
    PlayIndex(PickAny(), cguid, delay);
}

void XAudioRandomCycleGroup::PlayIndex(int index, float delay)
{
    // Stored even when it is outside the list, so that -1 records that no entry was chosen.
    m_CurrPlayIndex = index;
    if (IsInList(index))
        PlayAudio(m_AssetNames[static_cast<std::size_t>(index)], 1, delay);
}

void XAudioRandomCycleGroup::PlayIndex(int index, int cguid, float delay)
{
    m_CurrPlayIndex = index;
    if (IsInList(index))
        PlayAudio(m_AssetNames[static_cast<std::size_t>(index)], cguid, 1, delay);
}

void XAudioRandomCycleGroup::OnAllPlayEnd()
{
    // The loop flag belongs to the sound that PlayAudio started. Left set, it would carry over to
    // the next entry.
    m_isLoop = false;
    PlayNext(0);
}
