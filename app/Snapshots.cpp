/*
 * Saves the wanted frames, each once. A log listener notes for a picture the frame in which its
 * text came, OnFrameDone saves it when a later frame is done, and Finish takes what is left from
 * the last frame or reports it as failed.
 */
#include "app/Snapshots.h"

#include "engine/device/Drawing.h"
#include "engine/objects/Clock.h"

Snapshots::Snapshots(const std::vector<Options::Picture>& wanted)
{
    for (const Options::Picture& picture : wanted)
        m_wanted.push_back({picture});
    // Only the first matching line counts, as heard is set once. The listener holds this object's
    // address, so the destructor has to remove it.
    m_listener = [this](const std::string& line, const std::string&, Log::Level)
    {
        for (Wanted& picture : m_wanted)
            if (!picture.line.empty() && picture.heard < 0 && line.find(picture.line) != std::string::npos)
                picture.heard = Clock::frameCount();
    };
    Log::onLine.Add(m_listener);
}

Snapshots::~Snapshots()
{
    Log::onLine.Remove(m_listener);
}

bool Snapshots::AwaitsFrame() const
{
    // A picture without a text keeps this true until Finish, because any frame may turn out to be
    // the last.
    return std::any_of(m_wanted.begin(), m_wanted.end(),
                       [](const Wanted& picture)
                       { return !picture.taken && (picture.line.empty() || picture.heard >= 0); });
}

void Snapshots::OnFrameDone()
{
    for (Wanted& picture : m_wanted)
        if (!picture.taken && picture.heard >= 0 && picture.heard < Clock::frameCount())
            Save(picture);
}

bool Snapshots::Finish()
{
    for (Wanted& picture : m_wanted)
    {
        if (picture.taken)
            continue;
        if (picture.line.empty() || picture.heard >= 0)
            Save(picture);
        else
        {
            m_failed = true;
            Log::Error("No picture " + picture.file + ": no log line with \"" + picture.line + "\" came");
        }
    }
    return !m_failed;
}

void Snapshots::Save(Wanted& picture)
{
    // Set before the attempt, so that a failed picture is not tried again in every later frame.
    picture.taken = true;
    Result<void> saved =
        Drawing::layer.savePicture ? Drawing::layer.savePicture(picture.file) : Failure{"nothing draws yet"};
    if (saved)
        return;
    m_failed = true;
    Log::Error("No picture " + picture.file + ": " + saved.error());
}
