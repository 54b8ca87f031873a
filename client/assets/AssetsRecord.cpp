/*
 * Keeps a list of names in which a new one goes to the front and a known one keeps its place.
 */
#include "client/assets/AssetsRecord.h"

#include "engine/objects/Register.h"

REGISTER(AssetsRecord, Counted)
{
    c.Field<&AssetsRecord::p_Assets>("p_Assets", Marks::Content);
}

void AssetsRecord::Record(const std::string& assetName)
{
    if (std::find(p_Assets.begin(), p_Assets.end(), assetName) == p_Assets.end())
        p_Assets.insert(p_Assets.begin(), assetName);
}
