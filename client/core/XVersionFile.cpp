#include "client/core/XVersionFile.h"

#include "engine/objects/Register.h"

REGISTER(XVersionFile::VersionStruct)
{
    c.Field<&VersionStruct::svnVer>("svnVer", Marks::Content);
    c.Field<&VersionStruct::buildDate>("buildDate", Marks::Content);
}

REGISTER(XVersionFile, Counted)
{
    c.Field<&XVersionFile::p_DevVersion>("p_DevVersion", Marks::Content);
    c.Field<&XVersionFile::p_ArtVersion>("p_ArtVersion", Marks::Content);
    c.Field<&XVersionFile::p_files_md5>("p_files_md5", Marks::Content);
    c.Field<&XVersionFile::p_manifest_md5>("p_manifest_md5", Marks::Content);
    c.Field<&XVersionFile::codes>("codes", Marks::Content);
    c.Field<&XVersionFile::p_code_md5>("p_code_md5", Marks::Content);
}
