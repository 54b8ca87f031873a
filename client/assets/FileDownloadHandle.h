#pragma once

#include "client/assets/AssetFileDownloader.h"

#include <fstream>

namespace AssetManagement
{

/// Writes a reply to the downloader's temporary file as it comes.
class FileDownloadHandle : public WebReceiver
{
public:
    explicit FileDownloadHandle(AssetFileDownloader* loader);

    void ReceiveContentLength(std::int64_t contentLength) override { m_ContentLength = contentLength; }
    bool ReceiveData(ByteView data) override;
    void CompleteContent() override { Clear(); }

    float GetProgress() const;
    /// Closes the file. What still comes is not wanted.
    void Clear();
    /// Not all is in the file. The last bytes are written only when it is closed.
    bool hasFailed() const { return m_FileStream.fail(); }

private:
    std::int64_t m_ContentLength = 0;
    std::int64_t m_ReceiveLength = 0;
    std::int64_t m_LocalLength = 0; ///< what the file held when it was opened
    std::ofstream m_FileStream;
    Weak<AssetFileDownloader> m_Loader;
};

} // namespace AssetManagement
