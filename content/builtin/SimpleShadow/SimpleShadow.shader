{"shaderName": "X_Shader/D_Particles/Particles"}
