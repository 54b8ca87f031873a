return {name = "launcher"}
