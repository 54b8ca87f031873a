{"shaderName": "Hidden/BlurAndFlares"}
