#pragma once

#include "engine/io/Bytes.h"

#include <string>

/// Packs single files into archives and unpacks whole ones. What goes wrong ends with an error; what was unpacked
/// before stays.
struct ZipHelper
{
    /// Replaces the archive. The level goes from 0, which only stores, to 9.
    static void ZipFile(const std::string& fileToZip, const std::string& filePathInZip,
                        const std::string& zipedFile, int compressionLevel);
    /// The entry gets the file's name without its folder.
    static void ZipFile(const std::string& fileToZip, const std::string& zipedFile);

    /// Entries that would land outside the folder are passed over. An empty folder name means the current folder.
    static void UnZip(const std::string& zipedFile, const std::string& strDirectory,
                      const std::string& password, bool overWrite);
    static void UnZipBytes(ByteView zipedContent, const std::string& strDirectory,
                           const std::string& password, bool overWrite);
};
