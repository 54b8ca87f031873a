-- Says something with a picture and a thing in it, opens the thing's card, and sends and hears a voice message.
local chat, connection, hands = require("game.chat"), require("game.connection"), require("game.tour.hands")
local press, wait = hands.press, hands.wait

--- The middle of the latest line's text is its link.
local function tapLatest()
    local lines = chat.widgets.lines.sceneObject
    local texts = lines:GetComponentsInChildren(native.XGUI.EmojiText.XInlineText)
    local lowest
    for _, text in pairs(texts) do
        local y = text.transform.position.y
        lowest = (not lowest or y < lowest.transform.position.y) and text.text ~= "" and text or lowest
    end
    press(lowest.transform)
end

return function(valley)
    press(valley.widgets.chat.transform)
    local widgets = hands.await(function() return chat.widgets end)
    wait(0.5)
    press(widgets.field.transform)
    native.Input.PostText("你好，山谷！")
    wait(0.2)
    press(widgets.emoji.transform)
    wait(0.5)
    press(widgets.picker:GetItemRenderer(4).transform)
    print_info("The tour chooses a picture")
    wait(0.3)
    press(widgets.emoji.transform)
    press(widgets.send.transform)
    wait(0.8)
    print_info("The tour chats")
    connection.call("IChat", "say", "[mushroom]")
    wait(0.8)
    tapLatest()
    wait(0.5)
    print_info("The tour sees the card of a thing")
    press(widgets.closeCard.transform)
    press(widgets.voice.transform)
    wait(1.5)
    press(widgets.voice.transform)
    wait(2)
    tapLatest()
    wait(2.5)
    press(widgets.close.transform)
    wait(0.5)
end
