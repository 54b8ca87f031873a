{"shaderName": "X_Shader/B_Scene/Terrain-Full-PBR"}
