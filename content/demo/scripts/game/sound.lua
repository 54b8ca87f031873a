-- The groups in which sounds play, and the music.
local AudioManager = native.AudioManager

local sound = {}

function sound.start()
    -- The client itself plays clicks in "Effect_GUIOther" and voices in "Effect_Track".
    AudioManager.AddGroup("Effect_GUIOther", "Effect_GUIOther", native.XAudioQueueGroup, true, false)
    AudioManager.AddGroup("Effect_Track", "Effect_Track", native.XAudioQueueGroup, false, false)
    AudioManager.AddGroup("Effect_Fight", "Effect_Fight", native.XAudioQueueGroup, true, false)
    AudioManager.AddGroup("Weather", "Effect", native.XAudioRandomCycleGroup, false, true)
    AudioManager.AddGroup("Music", "Music", native.XAudioRandomCycleGroup, false, true)
    -- Voice messages are in no group, and would go past the volume that the player has set for speech.
    native.RuntimeVoiceManager.instance:GetComponent("AudioSource").group = AudioManager.GetMixerGroup("Voice")
end

--- Over and over, without a gap: this kind of group can loop the sound itself.
local function loop(group, name)
    AudioManager.GetGroup(group):PlayAudio({ name }, 1, true, 0)
end

function sound.music(name)
    loop("Music", name)
end

local weather -- that is heard

--- What the weather sounds like from now on; nothing for silence. What is heard already goes on.
function sound.weather(name)
    if name == weather then
        return
    end
    weather = name
    AudioManager.GetGroup("Weather"):Clear()
    if name then
        loop("Weather", name)
    end
end

--- The scene that they belong to has ended.
function sound.stop()
    AudioManager.GetGroup("Music"):Clear()
    sound.weather(nil)
end

--- Something that the player does or finds.
function sound.near(name)
    AudioManager.PlayGUIAudio(name, 1)
end

--- A sound of a fight, heard from its place.
function sound.fight(name, place)
    AudioManager.GetGroup("Effect_Fight"):PlayAudio(name, place, 1, 0)
end

return sound
