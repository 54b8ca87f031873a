/*
 * Plays assets in the order in which they were added, one after another. `PlayAudio` appends names
 * and starts the next entry only if the current one no longer sounds; later entries follow from
 * `OnAllPlayEnd`, when the group has run out of sounds. After the last entry the list is emptied.
 */
#include "client/scene/sound/XAudioQueueGroup.h"

#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

REGISTER(XAudioQueueGroup, XAudioListGroup)
{
    c.Operation<&XAudioQueueGroup::SetAssetNames>("SetAssetNames");
    c.Operation<&XAudioQueueGroup::PlayNext>("PlayNext");
    c.Operation<&XAudioQueueGroup::PlayIndex>("PlayIndex");
}

XAudioListGroup::Names XAudioQueueGroup::SetAssetNames(const Names& a, const Names& b) const
{
    // Returns the joined list and changes no member, in spite of its name.
    Names both = a;
    both.insert(both.end(), b.begin(), b.end());
    return both;
}

void XAudioQueueGroup::PlayAudio(const Names& assetNames)
{
    // With the list {a, b} at index 0 and a removed, adding c starts b at index 1.
    const int next =
        m_AssetNames.empty() ? 0 : m_CurrPlayIndex + 1; // the current sound may have been removed
    m_AssetNames = SetAssetNames(m_AssetNames, assetNames);
    if (!HoldsCurrent())
        PlayIndex(next);
}

void XAudioQueueGroup::PlayIndex(int index)
{
    while (IsInList(index))
    {
        m_CurrPlayIndex = index;
        // From {"", "lost", "b"}, where "lost" is missing, index 0 is passed over and "lost" is
        // erased from index 1. Then "b" has moved to index 1 and plays.
        const std::string name = m_AssetNames[static_cast<std::size_t>(index)];
        if (name.empty())
            ++index;
        else if (PlayAudio(name, 1, 0) >= 0)
            return;
        else
        {
            XLogger::DEBUG_Format("<color=#FF0000FF>引导音效资源缺失：{0}</color>", name);
            m_AssetNames.erase(m_AssetNames.begin() + index);
        }
    }
    // Reached at the end of the list or for an index outside it; the next `PlayAudio` starts a new
    // list at 0.
    m_CurrPlayIndex = -1;
    m_AssetNames.clear();
}

void XAudioQueueGroup::OnAllPlayEnd()
{
    // After `Clear` the list is empty, and nothing follows.
    if (!m_AssetNames.empty())
        PlayNext();
}
