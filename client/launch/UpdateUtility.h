#pragma once

#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/objects/Action.h"
#include "engine/objects/Routine.h"

class Bundle;
class WebRequest;

/// What the start and the content update share.
class UpdateUtility
{
public:
    // These end with an error when the text is no such record. Any thread.
    static Ref<XVersionFile> DeVersion(const std::string& data);
    static Ref<XAssetsFiles> DeFileList(const std::string& data);

    /// The text in a file list's bundle, which is closed. Empty when there is none.
    static std::string ReadAssetList(Bundle* bundle);
    /// The same without holding up the frame. Calls nobody when there is no bundle.
    static Ref<Routine> ReadAssetListAsync(Ref<Bundle> bundle, Action<std::string> onRead);

    // For the log.

    /// The beginning of a text that could not be read, however long that is.
    static std::string Excerpt(const std::string& text);
    static std::string GetVersionStrInfo(const XVersionFile& version);
    /// Both versions, for the loading screen; either may be missing.
    static std::string GetUIVersionInfo(const XVersionFile* local, const XVersionFile* server);
    static void SetUIVersionInfo(const XVersionFile* local, const XVersionFile* server);
    /// Only development builds show it, unless forced.
    static void ShowTextTip(const std::string& text, bool fore = false);

    /// Sends the request for a short text and waits for its end. A server that takes too long ends it as an error; one
    /// that is away for a moment is asked again, unless the caller knows another.
    static Ref<Routine> Fetch(Ref<WebRequest> request, Action<float> onProgress = {}, bool isPatient = true);

    /// Tells the web back end how far a new player's start came. Each step goes out once for an installation.
    static void SetMonitorInfo(std::int32_t id);

    /// Shows a text and a button, whose text has the number, until it is pressed.
    static Ref<Routine> Ask(std::string content, std::int32_t sureId);
    /// Tells the player that there is no network, until there is one.
    static Ref<Routine> WaitForNetwork();

    /// With all that is in it. What goes wrong is logged.
    static void DeleteDirectory(const std::string& path);
    /// Asks the player to start the game again, and ends it.
    static Ref<Routine> CloseApplication();
    static void Quit();
};
