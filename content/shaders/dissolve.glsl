// Dithered transparency, which needs no sorting, and noise that costs nearly nothing. For fragment programs.

// Interleaved gradient noise (Jimenez 2014): from 0 to 1, and far apart for neighbouring pixels.
float chanceOfPixel()
{
    return fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.0671106, 0.00583715))));
}

// Fades out what the camera is about to pass through, so that nobody drives blind through a wood. Small things stay longer.
float leftBeforeLens(vec3 near, float size)
{
    return smoothstep(0.8, 1.0, length(near) / min(size, 7.5));
}
