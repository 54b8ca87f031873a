{"shaderName": "X_Shader/A_Default/FastShadowsProj"}
