/*
 * Adds download groups to the queue type it derives from. Starting a tag stores it in m_groups and
 * recalculates, whereby RecalcInit hands the queue its current files before the queue's own
 * calculation. The other starts choose a group and end in StartDownload; ExternalDownload may
 * instead extend the current run. Derived classes hook in through OnGroupComplete and publish the
 * members to scripts with RegisterGroups.
 */
#pragma once

#include "client/assets/DownloadGroups.h"

namespace AssetManagement
{

/// A queue that fetches, while the player plays, what the game could start without: group by group.
template <class Queue>
class InGroups : public Queue
{
public:
    using typename Queue::FileList;

    bool isAutoNext = true; ///< a finished group starts the next one

    void StartDownload(std::int8_t tag = -1) override
    {
        // The tag comes first, since RecalcInit asks m_groups for the files of the current
        // download.
        m_groups.currentDownloadTag = tag;
        this->RecalcInit();
        Queue::StartDownload(tag);
    }
    void StartAutoDownload()
    {
        if (const DownloadGroup* next = m_groups.Next())
            this->StartDownload(next->donwloadtag);
    }
    /// Also starts a group that is held back.
    void StartLimitDownload(std::int32_t tag)
    {
        DownloadGroup* group = m_groups.Find(tag);
        if (!group)
            return;
        group->downloadable = true;
        this->StartDownload(group->donwloadtag);
    }
    /// Puts these assets, separated by commas, and all that they need first.
    void ExternalDownload(const std::string& downStr, std::int8_t tag = -1)
    {
        std::vector<std::int8_t> emptied;
        const FileList files = m_groups.PutFirst(downStr, tag, emptied);
        if (files.empty())
            return;
        // Only a run of the same tag that is under way or paused can be extended. With tag 3
        // current and paused, a call for 3 adds its files through RecalcInitAdd; a call for 2, or
        // for 3 after the queue is done, starts anew.
        if (tag != currentDownloadTag() || this->isDone() || (!this->isRuning() && !this->isPause()))
            this->StartDownload(tag);
        else
            this->RecalcInitAdd(files);
        // Reported last, when the queue already has its new files, as an override may start
        // another group.
        for (std::int8_t group : emptied)
            OnGroupComplete(group);
    }

    std::int8_t currentDownloadTag() const { return m_groups.currentDownloadTag; }
    const std::string& currentDownloadStr() const { return m_groups.currentDownloadStr; }
    void setCurrentDownloadStr(std::string names) { m_groups.currentDownloadStr = std::move(names); }
    const FileList& totalNeedDownload() const { return m_groups.totalNeedDownload; }
    const std::vector<Ref<DownloadGroup>>& allGroups() const { return m_groups.allGroups; }
    DownloadGroup* GetDownloadGroup(std::int32_t tag) const { return m_groups.Find(tag); }

protected:
    /// Registers what scripts see of this base, for a class on top of it.
    template <class Self, template <class> class Builder>
    static void RegisterGroups(Builder<Self>& c)
    {
        c.template Field<&Self::isAutoNext>("isAutoNext", Marks::ReadWrite);
        c.template Property<&Self::currentDownloadTag>("currentDownloadTag");
        c.template Property<&Self::currentDownloadStr, &Self::setCurrentDownloadStr>("currentDownloadStr");
        c.template Property<&Self::totalNeedDownload>("totalNeedDownload");
        c.template Property<&Self::allGroups>("allGroups");
        c.template Operation<&Self::StartAutoDownload>("StartAutoDownload");
        c.template Operation<&Self::StartLimitDownload>("StartLimitDownload");
        // A member pointer carries no default arguments, so the -1 for the tag is given again
        // here.
        c.template Operation<&Self::ExternalDownload>("ExternalDownload", {std::int64_t(-1)});
        c.template Operation<&Self::GetDownloadGroup>("GetDownloadGroup");
        // This class declares neither of these two, so Self or its Queue must.
        c.template Operation<&Self::GetSignalProgress>("GetSignalProgress");
        c.template Operation<&Self::GetSignalSize>("GetSignalSize");
    }

    void RecalcInit() override
    {
        this->m_currentFiles = m_groups.CurrentFiles();
        Queue::RecalcInit();
    }
    virtual void OnGroupComplete(std::int8_t) {}

    DownloadGroups m_groups;
};

} // namespace AssetManagement
