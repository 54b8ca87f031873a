{"shaderName": "X_Shader/B_Scene/Building-Full-PBR"}
