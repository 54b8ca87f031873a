{"shaderName": "X_Shader/D_Effect/Dissolve"}
