/*
 * Builds a tree of live mixer groups from its description in content and lets named parameters set
 * their volumes. After reading, OnAfterRead flattens the tree into a list with parents before
 * children, which Find and SetParameter then search. Gain is computed on request along the chain
 * of parents, so a changed volume takes effect without an update.
 */
#include "engine/media/AudioMixer.h"

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER(MixerGroupContent)
{
    c.Field<&MixerGroupContent::name>("name");
    c.Field<&MixerGroupContent::volume>("volume");
    c.Field<&MixerGroupContent::parameter>("parameter");
    c.Field<&MixerGroupContent::groups>("groups");
}

REGISTER(MixerGroup, Asset)
{
    c.Property<&MixerGroup::parent>("parent");
    c.Property<&MixerGroup::path>("path");
}

REGISTER(AudioMixer, Asset)
{
    c.Field<&AudioMixer::master>("master", Marks::Content);
    c.Field<&AudioMixer::parameters>("parameters", Marks::Content);
    c.Operation<&AudioMixer::Find>("Find");
    c.Operation<&AudioMixer::SetParameter>("SetParameter");
    c.Operation<&AudioMixer::GetParameter>("GetParameter");
}

namespace
{
const bool s_kind = AssetKinds::Add<AudioMixer>(".mixer");
}

MixerGroup::MixerGroup(const MixerGroupContent& content, Ref<MixerGroup> parent)
    : volume(content.volume)
    , m_parent(std::move(parent))
    , m_parameter(content.parameter)
{
    setName(content.name);
}

std::string MixerGroup::path() const
{
    return m_parent ? m_parent->path() + '/' + name() : name();
}

float MixerGroup::gain() const
{
    // Decibels become a factor: 0 gives 1 and -20 gives 0.1, while -80 or less gives exactly 0. A
    // group at -20 below another at -20 ends up at 0.01.
    float own = volume <= c_silence ? 0 : std::pow(10.0f, volume / 20);
    return m_parent ? own * m_parent->gain() : own;
}

void AudioMixer::OnAfterRead()
{
    // Cleared first, so reading again does not leave the groups twice.
    m_groups.clear();
    AddGroup(master, nullptr);
}

void AudioMixer::AddGroup(const MixerGroupContent& content, Ref<MixerGroup> parent)
{
    Ref<MixerGroup> group = New<MixerGroup>(content, std::move(parent));
    m_groups.push_back(group);
    // A parameter that already has a value overrides the volume in content; otherwise the first
    // group that names it supplies the value.
    if (!content.parameter.empty())
        group->volume = parameters.try_emplace(content.parameter, content.volume).first->second;
    for (const MixerGroupContent& below : content.groups)
        AddGroup(below, group);
}

std::vector<Ref<MixerGroup>> AudioMixer::Find(std::string_view path) const
{
    std::vector<Ref<MixerGroup>> found;
    // The slash at both ends makes whole names match: "Master/Mus" does not find "Master/Music".
    for (const Ref<MixerGroup>& group : m_groups)
        if (path.empty() || (group->path() + '/').starts_with(std::string(path) + '/'))
            found.push_back(group);
    return found;
}

bool AudioMixer::SetParameter(const std::string& name, float value)
{
    auto at = parameters.find(name);
    if (at == parameters.end())
        return false;
    at->second = value;
    // Several groups may share one parameter, so the search does not stop at the first.
    for (const Ref<MixerGroup>& group : m_groups)
        if (group->parameter() == name)
            group->volume = value;
    return true;
}

bool AudioMixer::GetParameter(const std::string& name, float& value) const
{
    // For an unknown name, `value` stays untouched.
    auto at = parameters.find(name);
    if (at != parameters.end())
        value = at->second;
    return at != parameters.end();
}
