-- What goes on until the player logs out.
return require("game.routines").group()
