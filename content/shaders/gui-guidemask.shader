{"shaderName": "X_Shader/G_GUI/GuideMask"}
