// Particles as quads. A record holds: row 0: width, height, rotation; row 1: the axis of a stretched particle, or the smallest
// height in the image and the lift of a billboard; row 2: frame of the sheet, next frame, largest height in the image. Flags from
// bit 8: columns and rows of the sheet, then the form.
#include "particle.glsl"

const uint stretched = 1u;
const uint horizontal = 2u;

vec2 placeInSheet(float frame, uvec2 size, vec2 corner)
{
    uint number = uint(frame);
    uvec2 cell = uvec2(number % size.x, size.y - 1u - number / size.x % size.y);
    return (vec2(cell) + corner) / vec2(size);
}

void main()
{
    Instance i = instances[inInstance];
    vec3 center = vec3(i.row0.w, i.row1.w, i.row2.w) - viewer.xyz;
    uint form = i.look.y >> 24;
    uvec2 sheet = max(uvec2(i.look.y >> 8, i.look.y >> 16) & 0xFFu, uvec2(1u));

    float distance = viewForward.w > 0.5 ? 1.0 : length(center);
    float magnification = 0.5 * length(vec3(viewMatrix[0][1], viewMatrix[1][1], viewMatrix[2][1]));
    vec2 size = i.row0.xy;
    float share = magnification * max(size.y, 0.001) / distance;
    size *= clamp(share, form == stretched ? 0.0 : i.row1.x, i.row2.z) / share;

    vec3 forward = -toViewer(center);
    vec3 right, up;
    if (form == horizontal)
    {
        right = vec3(1.0, 0.0, 0.0);
        up = vec3(0.0, 0.0, 1.0);
    }
    else if (form == stretched)
    {
        up = i.row1.xyz;
        vec3 side = cross(up, forward);
        right = length(side) > 0.01 ? normalize(side) : normalize(cross(up, vec3(0.37, 0.61, 0.7)));
    }
    else
    {
        right = normalize(cross(abs(forward.y) > 0.999 ? vec3(0.0, 0.0, 1.0) : vec3(0.0, 1.0, 0.0), forward));
        up = cross(forward, right);
    }

    vec2 corner = inPosition.xy;
    if (form != stretched)
    {
        float s = sin(i.row0.z);
        float c = cos(i.row0.z);
        vec3 turned = right * c + up * s;
        up = up * c - right * s;
        right = turned;
    }

    uv = placeInSheet(i.row2.x, sheet, inUv);
    uvNext = placeInSheet(i.row2.y, sheet, inUv);
    blend = fract(i.row2.x);

    // A particle fades out before the viewer is inside it.
    float fade = viewForward.w > 0.5 ? 1.0 : smoothstep(0.25, 0.8, distance / max(max(size.x, size.y), 0.001));

    // Lit like a ball, which gives flat quads a bright and a dark side.
    vec3 normal = normalize((right * corner.x + up * corner.y) * 1.6 - forward * 0.6);
    vec3 offset = right * (corner.x * size.x) + up * (corner.y * size.y);

    // Far away, a horizontal particle would be thinner than a pixel and flicker: it tips up a little towards the viewer.
    if (form == horizontal)
        offset.y -= dot(offset, forward) * sign(forward.y) * max(3.0 / (screen.y * share) - abs(forward.y), 0.0);

    finish(i, center + offset, normal, fade);
    if (form != stretched && i.row1.y > 0.0)
        aboveFoot = i.row1.y + offset.y;
}
