#pragma once

#include "engine/objects/Type.h"

/// "version.txt": which build of the content there is.
class XVersionFile : public Counted
{
    REGISTERED(XVersionFile)

public:
    struct VersionStruct
    {
        std::string svnVer; ///< revision
        std::string buildDate;

        REGISTERED_VALUE(VersionStruct)
    };

    VersionStruct p_DevVersion; ///< program and scripts
    VersionStruct p_ArtVersion;
    std::string p_files_md5; ///< of the bundle with the file list
    std::string p_manifest_md5;
    std::vector<std::string> codes; ///< this and the next are for others, and carried through
    std::string p_code_md5;
};
