#pragma once

#include "engine/objects/Object.h"

/// A group as content describes it, with those below.
struct MixerGroupContent
{
    std::string name = "Master";
    float volume = 0;      ///< in decibels
    std::string parameter; ///< that drives the volume; empty for none
    std::vector<MixerGroupContent> groups;

    REGISTERED_VALUE(MixerGroupContent)
};

/// Sounds that share a volume. What the groups above it do applies too.
class MixerGroup : public Asset
{
    REGISTERED(MixerGroup)

public:
    static constexpr float c_silence = -80;

    MixerGroup(const MixerGroupContent& content, Ref<MixerGroup> parent);

    MixerGroup* parent() const { return m_parent; }
    std::string path() const;
    float volume = 0; ///< in decibels
    const std::string& parameter() const { return m_parameter; }
    /// The factor that a sound in it is heard with.
    float gain() const;

private:
    Ref<MixerGroup> m_parent;
    std::string m_parameter;
};

/// Groups under one master, and the parameters by which the game sets them.
class AudioMixer : public Asset
{
    REGISTERED(AudioMixer)

public:
    MixerGroupContent master;
    std::map<std::string, float> parameters; ///< those that drive a volume are added with its value

    void OnAfterRead() override;

    /// The group at a path such as "Master/Music" and all below, in tree order; every group for "".
    std::vector<Ref<MixerGroup>> Find(std::string_view path) const;

    /// Both tell whether there is such a parameter.
    bool SetParameter(const std::string& name, float value);
    bool GetParameter(const std::string& name, float& value) const;

private:
    void AddGroup(const MixerGroupContent& content, Ref<MixerGroup> parent);

    std::vector<Ref<MixerGroup>> m_groups; ///< in tree order
};
