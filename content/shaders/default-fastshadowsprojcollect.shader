{"shaderName": "X_Shader/A_Default/FastShadowsProjCollect"}
