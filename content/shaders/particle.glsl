// Outputs of particles and ribbons for particle.frag. Light and haze are computed per vertex: smoke is soft, and there may be
// much of it.
#include "mesh.glsl"
#include "light.glsl"

out vec3 near;
out vec2 uv;
out vec2 uvNext;        // UV in the next frame of the sheet
flat out float blend;   // progress towards the next frame of the sheet
out vec4 tint;
out float aboveFoot;    // metres above the particle's own position
out vec3 shine;         // the light that falls on the particle
out vec4 haze;          // w: opacity of the haze
flat out uint materialAt;

// Light finds its way around and through smoke, so that its dark side is never black.
vec3 lightAt(vec3 place, vec3 normal)
{
    float sun = 0.25 + 0.65 * pow(max(dot(normal, sunDirection.xyz) * 0.5 + 0.5, 0.0), 1.5);
    if (shadowEnds.x > 0.0)
        sun *= sunShadow(place, sunDirection.xyz);

    // Most ambient light comes from above, however the puff is turned.
    vec3 around = ambientAt(normalize(normal + vec3(0.0, 0.6, 0.0)));
    Surface s = Surface(place, normal, vec3(1.0), 1.0, 0.0, 1.0);
    return sunColor.rgb * sun + around * 0.85 + lampLight(s, toViewer(place), vec3(0.0));
}

void finish(Instance i, vec3 place, vec3 normal, float fade)
{
    Material m = readMaterial(i.look.x);
    vec4 color = unpackUnorm4x8(i.look.w);
    near = place;
    aboveFoot = 1e6;
    materialAt = i.look.x;
    tint = vec4(color.rgb * color.rgb, color.a * fade) * m._BaseColor;
#ifdef PASS_FORWARD
    shine = lightAt(place, normal);
    vec3 black = fogged(vec3(0.0), place);
    haze = vec4(black, 1.0 - (fogged(vec3(1.0), place) - black).g);
#else
    shine = vec3(1.0);
    haze = vec4(0.0);
#endif
    gl_Position = viewMatrix * vec4(place, 1.0);
}
