{"shaderName": "X_Shader/D_Effect/GhostEye"}
