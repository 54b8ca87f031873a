#pragma once

#include "client/core/XAssetsFiles.h"
#include "engine/io/Result.h"
#include "engine/objects/Routine.h"

/// A replacement of the game's native code, which comes as one bundle of the content. It holds the library for each
/// kind of processor and data files. Installed, it runs from the next start of the program on.
///
/// From the moment that one is about to be downloaded, each start tries to install it, until that has worked or the
/// device has refused it. A game whose patch cannot be installed goes on with the code that it has.
class NativePatch
{
public:
    using FileStruct = XAssetsFiles::FileStruct;

    /// The content path of the bundle for this device.
    static std::string BundleName();

    /// It is about to be downloaded.
    static void Expect(const FileStruct& patch);
    /// It is downloaded and not installed yet.
    static bool IsPending(const FileStruct& patch);
    /// For a newer package, which brings its own code.
    static Result<void> Forget();

    /// Installs it and starts the program again, which leaves the caller a few frames. A first attempt that fails is
    /// told to the player and repeated.
    static Ref<Routine> Install(Ref<FileStruct> patch, bool isFirstAttempt);

private:
    static Ref<Routine> DownloadDigests(std::string address);
    static Result<void> NewInitNatcode(const FileStruct& patch);
};
