#include "client/core/XFileUtility.h"

#include "client/core/AssetDefine.h"
#include "client/core/XWebUtility.h"
#include "engine/assets/Bundle.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Utf8.h"
#include "engine/io/WebTransfer.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/Sprite.h"

using AssetManagement::AssetDefine;

REGISTER(XFileUtility)
{
    c.Constructor<>();
    c.Operation<&XFileUtility::ExistResource>("ExistResource");
    c.Operation<&XFileUtility::ReadStreamingImg>("ReadStreamingImg");
    c.Operation<&XFileUtility::ReadStreamingTexture>("ReadStreamingTexture");
    c.Operation<&XFileUtility::ReadStreamingFile>("ReadStreamingFile");
    c.Operation<&XFileUtility::ReadStreamingAssetBundle>("ReadStreamingAssetBundle");
    c.Operation<&XFileUtility::ReadStreamingImgEx>("ReadStreamingImgEx");
    c.Operation<&XFileUtility::ReadStreamingTextureEx>("ReadStreamingTextureEx");
    c.Operation<&XFileUtility::ReadStreamingAssetBundleEx>("ReadStreamingAssetBundleEx");
    c.Operation<&XFileUtility::ReadPersistentAssetBundle>("ReadPersistentAssetBundle");
    c.Operation<&XFileUtility::WriteText>("WriteText");
    c.Operation<Overload<const std::string&, std::string_view>(&XFileUtility::WriteBytes)>("WriteBytes");
    c.Operation<Overload<const std::string&, std::string, std::int32_t, std::int32_t>(
        &XFileUtility::WriteBytes)>("WriteBytes", {std::int64_t(0)});
    c.Operation<&XFileUtility::ReadBytes>("ReadBytes", {std::int64_t(0)});
    c.Operation<&XFileUtility::FileMd5>("FileMd5");
}

namespace
{
/// The value, or its type's default with the reason in `error`.
template <class T>
T Take(Result<T> result, std::string& error)
{
    error = result.error();
    return std::move(result).ValueOr(T());
}

/// The part of the bytes that is masked.
std::span<char> Head(std::string& bytes, std::int32_t offset)
{
    if (offset < 0 || static_cast<std::size_t>(offset) > bytes.size())
        throw std::out_of_range("More bytes to mask than there are");
    return {bytes.data(), static_cast<std::size_t>(offset)};
}

std::string InPackage(const std::string& fileName)
{
    return AssetDefine::streamingAssetsPath() + "/" + fileName;
}

template <auto Read>
auto ReadNamed(const std::string& fileName, std::string& error)
{
    if (!fileName.empty())
        return Read(InPackage(fileName), error);
    error = "path is error";
    return decltype(Read(fileName, error))();
}
} // namespace

Result<std::string> XFileUtility::ReadPackage(const std::string& path)
{
    // Another machine may take any time to answer, and the game stands still meanwhile.
    if (!path.starts_with('/') && !path.starts_with("file://"))
        return Failure{path + " is not in the package"};
    WebTransfer read;
    read.Start({.url = path});
    read.Wait();
    if (!read.error().empty())
        return Failure{read.error()};
    return read.TakeBody();
}

void XFileUtility::Mask(std::span<char> bytes, std::int64_t key)
{
    for (char& byte : bytes)
        byte = static_cast<char>(byte ^ static_cast<char>(key));
}

bool XFileUtility::ExistResource(const std::string& path)
{
    return static_cast<bool>(ReadPackage(path));
}

Ref<Sprite> XFileUtility::ReadStreamingImg(const std::string& path, std::string& error)
{
    Ref<Texture> texture = ReadStreamingTexture(path, error);
    if (!texture)
        return nullptr;
    Rect whole{0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())};
    return New<Sprite>(texture, whole, Vector2(0));
}

Ref<Texture> XFileUtility::ReadStreamingTexture(const std::string& path, std::string& error)
{
    Result<std::string> file = ReadPackage(path);
    Result<Picture> picture = file ? Pictures::Decode(*file) : Failure{file.error()};
    error = picture.error();
    if (!picture)
        return nullptr;
    Ref<Texture> texture = New<Texture>();
    texture->Replace(picture->width, picture->height, std::move(picture->pixels), picture->format);
    return texture;
}

std::string XFileUtility::ReadStreamingFile(const std::string& path, std::string& error)
{
    return std::string(Utf8::WithoutMark(Take(ReadPackage(path), error)));
}

Ref<Bundle> XFileUtility::ReadStreamingAssetBundle(const std::string& path, std::string& error)
{
    Result<std::string> file = ReadPackage(path);
    return Take(file ? Bundle::OpenBytes(*std::move(file)) : Failure{file.error()}, error);
}

Ref<Sprite> XFileUtility::ReadStreamingImgEx(const std::string& fileName, std::string& error)
{
    return ReadNamed<&ReadStreamingImg>(fileName, error);
}

Ref<Texture> XFileUtility::ReadStreamingTextureEx(const std::string& fileName, std::string& error)
{
    return ReadNamed<&ReadStreamingTexture>(fileName, error);
}

Ref<Bundle> XFileUtility::ReadStreamingAssetBundleEx(const std::string& fileName, std::string& error)
{
    return ReadStreamingAssetBundle(InPackage(fileName), error);
}

Ref<Bundle> XFileUtility::ReadPersistentAssetBundle(const std::string& fileName, std::string& error)
{
    std::string path = AssetDefine::ExternalSDCardsPath() + fileName;
    if (!Files::Exists(path))
    {
        error = "file not exist!  " + path;
        return nullptr;
    }
    Ref<Bundle> bundle = Take(Bundle::Open(path), error);
    if (!bundle)
        error += path;
    return bundle;
}

void XFileUtility::WriteText(const std::string& path, std::string_view data)
{
    WriteBytes(path, data);
}

void XFileUtility::WriteBytes(const std::string& path, std::string_view bytes)
{
    OrThrow(Files::CreateFoldersFor(path));
    OrThrow(Files::Write(path, bytes));
}

void XFileUtility::WriteBytes(const std::string& path, std::string bytes, std::int32_t offset,
                              std::int32_t operKey)
{
    Mask(Head(bytes, offset), operKey ? operKey : offset);
    WriteBytes(path, bytes);
}

std::optional<std::string> XFileUtility::ReadBytes(const std::string& path, std::int32_t offset,
                                                   std::int32_t operKey)
{
    if (!Files::Exists(path))
        return std::nullopt;
    std::string bytes = OrThrow(Files::ReadBytes(path));
    Mask(Head(bytes, offset), operKey ? operKey : offset);
    return bytes;
}

std::string XFileUtility::FileMd5(const std::string& file)
{
    return MD5Utility::FileMd5(file);
}
