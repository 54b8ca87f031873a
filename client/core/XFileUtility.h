#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Type.h"

#include <span>

class Bundle;
class Sprite;
class Texture;

/// Reads files of the package, and reads and writes those of the program itself. What lies inside a mobile package
/// can only be read like a web page, so these reads block until all is there: use them for small files at start.
/// They report what went wrong in `error`, which is empty when all is well.
class XFileUtility
{
public:
    REGISTERED_VALUE(XFileUtility)

    static bool ExistResource(const std::string& path);
    static Ref<Sprite> ReadStreamingImg(const std::string& path, std::string& error);
    static Ref<Texture> ReadStreamingTexture(const std::string& path, std::string& error);
    static std::string ReadStreamingFile(const std::string& path, std::string& error);
    static Ref<Bundle> ReadStreamingAssetBundle(const std::string& path, std::string& error);

    // The same for names inside the package.
    static Ref<Sprite> ReadStreamingImgEx(const std::string& fileName, std::string& error);
    static Ref<Texture> ReadStreamingTextureEx(const std::string& fileName, std::string& error);
    static Ref<Bundle> ReadStreamingAssetBundleEx(const std::string& fileName, std::string& error);

    /// From the downloaded content.
    static Ref<Bundle> ReadPersistentAssetBundle(const std::string& fileName, std::string& error);

    // These end with an error when the file cannot be read or written. A write replaces the whole file or nothing.
    static void WriteText(const std::string& path, std::string_view data);
    static void WriteBytes(const std::string& path, std::string_view bytes);
    /// With the first `offset` bytes masked by the lowest byte of the key, or of `offset` for the key 0.
    static void WriteBytes(const std::string& path, std::string bytes, std::int32_t offset,
                           std::int32_t operKey = 0);
    /// Takes the mask off. None when there is no file.
    static std::optional<std::string> ReadBytes(const std::string& path, std::int32_t offset,
                                                std::int32_t operKey = 0);
    static std::string FileMd5(const std::string& file);

    // Not for scripts.

    /// A whole file of the package.
    static Result<std::string> ReadPackage(const std::string& path);
    /// Combines each byte with the key's lowest one; once more restores them.
    static void Mask(std::span<char> bytes, std::int64_t key);
};
