{"shaderName": "X_Shader/B_Scene/wate02"}
