-- The groups in which sounds play, and the music.
local AudioManager = native.AudioManager

local sound = {}

function sound.start()
    -- The client itself plays clicks in "Effect_GUIOther" and voices in "Effect_Track".
    AudioManager.AddGroup("Effect_GUIOther", "Effect_GUIOther", native.XAudioQueueGroup, true, false)
    AudioManager.AddGroup("Effect_Track", "Effect_Track", native.XAudioQueueGroup, false, false)
    AudioManager.AddGroup("Effect_Fight", "Effect_Fight", native.XAudioQueueGroup, true, false)
    AudioManager.AddGroup("Music", "Music", native.XAudioRepCycleGroup, false, true)
end

--- Over and over.
function sound.music(name)
    AudioManager.GetGroup("Music"):PlayAudio({ name })
end

--- A sound of a fight, heard from its place.
function sound.fight(name, place)
    AudioManager.GetGroup("Effect_Fight"):PlayAudio(name, place, 1, 0)
end

return sound
