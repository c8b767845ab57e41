// Paint on armour: lit like the surface below it, and chipped.
#include "light.glsl"

in vec3 near;
in vec3 normal;
in vec3 inBox;
flat in vec4 direction;
flat in vec2 angles;
flat in uint materialAt;

layout(location = 0) out vec4 outColor;

void main()
{
    Material m = readMaterial(materialAt);

    // The decal keeps its proportions within the box.
    vec2 stretch = vec2(max(1.0 / m._Aspect, 1.0), max(m._Aspect, 1.0)), place = inBox.xy * stretch;

    // Outside of the triangle some drivers have no material values, so these must stay out of the derivatives.
    stretch *= m._UvRect.xy;
    vec4 paint = textureGrad(Base_Map, (place + 0.5) * m._UvRect.xy + m._UvRect.zw, dFdx(inBox.xy) * stretch, dFdy(inBox.xy) * stretch);
    vec3 n = normalize(normal);
    float cover = paint.a * direction.w * smoothstep(angles.x, angles.y, -dot(n, direction.xyz));
    if (any(greaterThan(abs(vec3(place, inBox.z)), vec3(0.5))) || cover < 0.004)
        discard;

    float wear = 0.6 * noise(inBox.xy * 13.0) + 0.4 * noise(inBox.xy * 47.0);
    cover *= mix(0.55, 0.94, smoothstep(0.2, 0.4, wear));
    outColor = vec4(fogged(lit(Surface(near, n, paint.rgb * 0.6, 0.8, 0.0, 1.0)), near), cover);
}
