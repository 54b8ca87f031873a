{"shaderName": "Hidden/LensFlareCreate"}
