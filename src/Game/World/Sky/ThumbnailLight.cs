namespace Vantrel.Core;

/// <summary>A clear day for pictures that the game takes where it may be night, or full of fog. Removed right after the picture.</summary>
internal static class ThumbnailLight
{
    private const float SunHeight = 42, SunSide = 190, SunStrength = 3;

    /// <summary>
    /// Creates an atmosphere, and a sun brighter than that of the usual map: the renderer uses the newest atmosphere and the brightest sun.
    /// </summary>
    public static SceneObject Create()
    {
        SceneObject light = Scene.Create("PictureLight");
        light.Transform.Rotation = Turn.Euler(SunHeight, SunSide, 0);
        light.Add<Light>(static sun => (sun.Intensity, sun.Color) = (SunStrength, new Color(1, 0.96f, 0.9f)));
        light.Add<Atmosphere>(static air => air.HasFog = false);
        return light;
    }
}
