// The foam behind a ship, into the mask that the sea reads. The red of a particle says how much it is.
in vec2 uv;
in vec4 tint;
layout(location = 0) out vec4 outColor;

void main()
{
    // Twenty or more lie on top of each other.
    outColor = vec4(texture(_BaseMap, uv).a * tint.r * 0.8);
}
