{"shaderName": "Hidden/Custom/RadialBlur"}
