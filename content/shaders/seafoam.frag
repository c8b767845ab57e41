// Draws the foam behind a ship into the mask that the sea's shader reads. A particle's red is its amount of foam.
in vec2 uv;
in vec4 tint;
layout(location = 0) out vec4 outColor;

void main()
{
    // Scaled down, because twenty or more particles overlap.
    outColor = vec4(texture(_BaseMap, uv).a * tint.r * 0.8);
}
