/*
 * Reads a picture file, through a web request or at once, and shows it as a sprite. Both public
 * load methods end in Load, which joins the path and picks the route, and both routes end in
 * CreateSprite, which makes the image visible. While it is not visible, OnPopulateMesh adds
 * nothing to the mesh. Bytes that cannot be decoded are logged and leave the current sprite and
 * visibility as they were.
 */
#include "client/gui/images/XImageFile.h"

#include "client/core/AssetDefine.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"

using AssetManagement::AssetDefine;
using namespace XGUI;

REGISTER(XImageFile, Image)
{
    c.Field<&XImageFile::async>("async");
    c.Property<&XImageFile::visible, &XImageFile::setVisible>("visible");
    c.Operation<&XImageFile::LoadStreamingPath>("LoadStreamingPath");
    c.Operation<&XImageFile::LoadPersistentPath>("LoadPersistentPath");
}

void XImageFile::setVisible(bool visible)
{
    // The exchange stores the new value and yields the old one, so only a real change causes a
    // rebuild.
    if (std::exchange(m_Visible, visible) != visible)
        SetAllDirty();
}

void XImageFile::Start()
{
    setVisible(false);
}

void XImageFile::OnPopulateMesh(GraphicMesh& mesh)
{
    if (m_Visible)
        Image::OnPopulateMesh(mesh);
}

void XImageFile::LoadStreamingPath(const std::string& path)
{
    Load(AssetDefine::streamingAssetsPath(), path, true);
}

void XImageFile::LoadPersistentPath(const std::string& path)
{
    Load(AssetDefine::persistentDataPath(), path, false);
}

void XImageFile::Load(const std::string& folder, const std::string& path, bool isStreaming)
{
    // A path that cannot be joined throws to the caller before any loading starts, unlike later
    // errors, which are only logged.
    Result<std::string> whole = Files::Join(folder, path);
    if (!whole)
        throw std::invalid_argument(whole.error());
    if (async)
        m_load.Run(LoadAsyncCoroutine(*whole));
    else
        LoadSync(*whole, isStreaming);
}

// The path is taken by value: the coroutine keeps its own copy, while a reference could dangle
// once the caller has returned.
Ref<Routine> XImageFile::LoadAsyncCoroutine(std::string path)
{
    Ref<WebRequest> request = WebRequest::Get(path)->Send();
    co_await request;
    // Bytes are decoded only if the request succeeded, so the text is the error of the first step
    // that failed, or empty.
    std::string error = request->error().empty() ? CreateSprite(request->data()).error() : request->error();
    if (!error.empty())
        XLogger::INFO("XImageFile::LoadAsyncCoroutine . " + error);
}

void XImageFile::LoadSync(const std::string& path, bool isStreaming)
{
    // On phones the package is an archive, in which files cannot be checked.
    const bool isPacked = isStreaming && Device::facts.platform == Platform::Android;
    // A missing loose file is skipped without a log entry. For a packed file the check is left
    // out, and a failed read is logged instead.
    if (!isPacked && !Files::Exists(path))
        return;
    Result<std::string> file = isPacked ? XFileUtility::ReadPackage(path) : Files::ReadBytes(path);
    std::string error = file ? CreateSprite(*file).error() : file.error();
    if (!error.empty())
        XLogger::INFO("XImageFile::LoadSync . " + error);
}

Result<void> XImageFile::CreateSprite(ByteView bytes)
{
    Ref<Texture> texture = New<Texture>();
    Result<void> read = Pictures::Load(bytes, *texture);
    if (!read)
        return read;
    texture->Compress();
    setSprite(New<Sprite>(texture));
    setVisible(true);
    return read;
}
