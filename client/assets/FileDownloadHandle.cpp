/*
 * Appends the body of a web reply to the downloader's temporary file piece by piece and counts the
 * bytes for the progress. The file is opened with the first piece, and Clear closes it and lets go
 * of the downloader, after which further data is refused.
 */
#include "client/assets/FileDownloadHandle.h"

#include "client/assets/AssetDownloadManager.h"
#include "engine/io/Files.h"
#include "engine/objects/Log.h"

using namespace AssetManagement;

// A negative size would become huge in the cast, so the buffer gets at least one byte.
FileDownloadHandle::FileDownloadHandle(AssetFileDownloader* loader)
    : WebReceiver(static_cast<std::size_t>(std::max<std::int32_t>(AssetDownloadManager::DefBufferSize, 1)))
    , m_Loader(loader)
{
}

bool FileDownloadHandle::ReceiveData(ByteView data)
{
    const Ref<AssetFileDownloader> loader = m_Loader.get();
    if (!loader)
        return false;
    if (data.empty())
    {
        if (AssetDownloadManager::LogEnabled)
            Log::Info("FileDownloadHandle :: ReceiveData - received a null/empty buffer url:" +
                      loader->WebUrl());
        return false;
    }
    const WebRequest* request = loader->EngineWebRequest();
    // The body of another status, such as the page of a 404, is counted but kept out of the file.
    if (request && (request->responseCode() == 200 || request->responseCode() == 206))
    {
        if (!m_FileStream.is_open())
        {
            // Has to be read before the first write, so that it covers only what was there
            // already.
            m_LocalLength = static_cast<std::int64_t>(Files::Size(loader->TempDownloadPath()).ValueOr(0));
            m_FileStream.open(loader->TempDownloadPath(), std::ios::binary | std::ios::app);
        }
        m_FileStream.write(reinterpret_cast<const char*>(data.data()),
                           static_cast<std::streamsize>(data.size()));
        if (!m_FileStream)
            return false;
    }
    m_ReceiveLength += static_cast<std::int64_t>(data.size());
    return true;
}

float FileDownloadHandle::GetProgress() const
{
    const std::int64_t whole = m_LocalLength + m_ContentLength;
    // With 300 bytes on disk, 700 announced and 200 received, this is 500 / 1000 = 0.5.
    return whole > 0 ? static_cast<float>(double(m_ReceiveLength + m_LocalLength) / double(whole)) : 0;
}

void FileDownloadHandle::Clear()
{
    m_Loader = nullptr;
    m_ContentLength = m_ReceiveLength = 0;
    // Closing a stream that was never opened would set its fail bit, and hasFailed would report an
    // error.
    if (m_FileStream.is_open())
        m_FileStream.close();
}
