local launcher = require("game.config.launcher")
started = launcher.name
