/*
 * Registers the two requests that routines can wait for, and completes asset requests. Finish
 * stores the objects before it sets the flag and raises onDone, so listeners find the result in
 * place.
 */
#include "engine/assets/AssetRequest.h"

#include "engine/assets/Bundle.h"
#include "engine/objects/Register.h"

REGISTER(AssetRequest, Waitable)
{
    c.Property<&AssetRequest::done>("done");
    c.Property<&AssetRequest::progress>("progress");
    c.Property<&AssetRequest::asset>("asset");
    c.Property<&AssetRequest::assets>("assets");
    c.Callback<&AssetRequest::onDone>("onDone");
}

REGISTER(BundleRequest, Waitable)
{
    c.Property<&BundleRequest::done>("done");
    c.Property<&BundleRequest::progress>("progress");
    c.Property<&BundleRequest::bundle>("bundle");
    c.Property<&BundleRequest::error>("error");
    c.Callback<&BundleRequest::onDone>("onDone");
}

void AssetRequest::Finish(std::vector<Ref<Object>> assets)
{
    m_assets = std::move(assets);
    m_done = true;
    onDone.Raise(this);
}

Bundle* BundleRequest::bundle() const
{
    // Defined here because the header only declares Bundle.
    return m_bundle;
}
