/*
 * Plays a list from its start and wraps around at its end, passing over entries that do not start.
 * PlayAudio, PlayNext and the end of a sound all lead to PlayIndex, which keeps the current index.
 */
#include "client/scene/sound/XAudioRepCycleGroup.h"

#include "engine/objects/Register.h"

REGISTER(XAudioRepCycleGroup, XAudioListGroup)
{
    c.Operation<&XAudioRepCycleGroup::PlayNext>("PlayNext");
    c.Operation<&XAudioRepCycleGroup::PlayIndex>("PlayIndex");
    c.Operation<&XAudioRepCycleGroup::GetAudioPauseState>("GetAudioPauseState");
}

void XAudioRepCycleGroup::PlayAudio(const Names& assetNames)
{
    m_AssetNames = assetNames;
    if (HoldsCurrent())
        return;
    m_CurrPlayIndex = -1;
    PlayNext();
}

void XAudioRepCycleGroup::PlayNext()
{
    PlayIndex(m_CurrPlayIndex + 1);
}

void XAudioRepCycleGroup::PlayIndex(int index)
{
    const int count = static_cast<int>(m_AssetNames.size());
    // Tries each entry at most once, so a list without a playable entry ends the search. With 3
    // entries, index 3 wraps to 0; if that returns a negative number, 1 follows.
    for (int tried = 0; tried < count; ++tried)
    {
        m_CurrPlayIndex = (std::max(index, 0) + tried) % count;
        if (PlayAudio(m_AssetNames[static_cast<std::size_t>(m_CurrPlayIndex)], 1, 0) >= 0)
            return;
    }
}
