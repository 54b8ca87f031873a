{"shaderName": "X_Shader/A_Default/Color-Outline"}
