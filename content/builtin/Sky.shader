{"shaderName": "Skybox/Panorama"}
