#pragma once

#include "engine/objects/Object.h"

/// Mixer group in content, with its subgroups.
struct MixerGroupContent
{
    std::string name = "Master";
    float volume = 0;      ///< in decibels
    std::string parameter; ///< name of the parameter that sets the volume; empty for none
    std::vector<MixerGroupContent> groups;

    REGISTERED_VALUE(MixerGroupContent)
};

/// Sounds with a common volume, multiplied by that of the groups above.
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
    /// Volume factor of its sounds, all groups above included.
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

    /// Finds the group at a path such as "Master/Music" and all below, in tree order; all groups for "".
    std::vector<Ref<MixerGroup>> Find(std::string_view path) const;

    /// False for an unknown parameter.
    bool SetParameter(const std::string& name, float value);
    bool GetParameter(const std::string& name, float& value) const;

private:
    void AddGroup(const MixerGroupContent& content, Ref<MixerGroup> parent);

    std::vector<Ref<MixerGroup>> m_groups; ///< in tree order
};
