{"shaderName": "Custom/SimpleBlurEffect"}
