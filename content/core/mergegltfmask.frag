// From the maps of glTF (roughness in G, metal in B; occlusion in R of its own) to the mask of vehicles, with paint everywhere.
in vec2 uv;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;

void main()
{
    Material m = readMaterial(materialPlace);
    vec4 surface = textureLod(_MetallicRoughness, uv, 0.0);
    float occlusion = mix(1.0, texture(_Occlusion, uv).r, m._AOFactor);
    outColor = vec4(occlusion, surface.g * m._RoughnessFactor, surface.b * m._MetallicFactor, 1.0);
}
