{"shaderName": "UlmShader/PostEffect/RadialBlurShader2"}
