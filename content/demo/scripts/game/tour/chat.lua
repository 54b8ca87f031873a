-- Says something with a picture and a thing in it, opens the thing's card, and sends and hears a voice message.
local chat, hands = require("game.chat"), require("game.tour.hands")
local press, wait, await = hands.press, hands.wait, hands.await

--- The latest line that holds that word. Older ones may be out of sight.
local function find(word)
    local found
    for _, text in pairs(chat.widgets.lines.sceneObject:GetComponentsInChildren(native.XGUI.EmojiText.XInlineText)) do
        if text.text:find(word, 1, true) and not (found and found.transform.position.y < text.transform.position.y) then
            found = text
        end
    end
    return found
end

--- Waits until there is such a line, and taps it until that has shown. Lines move on when others come.
local function tapLine(word, hasShown)
    await(function()
        local line = find(word)
        if line then
            wait(0.3)
            press(line.transform)
            wait(0.1)
        end
        return hasShown()
    end)
end

local function say(text, widgets)
    press(widgets.field.transform)
    native.Input.PostText(text)
    wait(0.2)
end

return function(valley)
    press(valley.widgets.chat.transform)
    local widgets = await(function() return chat.widgets end)
    wait(0.5)
    say("你好，山谷！", widgets)
    press(widgets.emoji.transform)
    wait(0.5)
    press(widgets.picker:GetItemRenderer(4).transform)
    print_info("The tour chooses a picture")
    wait(0.3)
    press(widgets.emoji.transform)
    press(widgets.send.transform)
    wait(0.8)
    print_info("The tour chats")

    say("[" .. get_lan(80) .. "]", widgets)
    press(widgets.send.transform)
    tapLine(get_lan(80), function() return widgets.card.activeSelf end)
    wait(0.5)
    print_info("The tour sees the card of a thing")
    press(widgets.closeCard.transform)

    press(widgets.voice.transform)
    wait(1.5)
    press(widgets.voice.transform)
    if await(function() return chat.isMute or find("♪") end) ~= true then
        tapLine("♪", function() return chat.isPlaying end)
        await(function() return not chat.isPlaying end)
    end
    press(widgets.close.transform)
    wait(0.5)
end
