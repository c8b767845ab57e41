using Vantrel.Core;

namespace Nightvision;

public enum VignetteMode { Off = 0, Texture = 1, Procedural = 2 }

public enum NoiseMode { Off = 0, Texture = 1, Procedural = 2 }

/// <summary>Vignette of a night sight.</summary>
public sealed class VignetteSettings
{
    public VignetteMode Mode;
    public Color color = Color.Black;
    public TextureSettings Texture = new();
    public ProceduralSettings Procedural = new();

    public sealed class TextureSettings
    {
        public Texture? Texture;
    }

    public sealed class ProceduralSettings
    {
        public float Radius = 1;
        public float Sharpness = 50;
    }
}

/// <summary>Noise of a night sight.</summary>
public sealed class NoiseSettings
{
    public NoiseMode Mode;
    public TextureSettings Texture = new();

    /// <summary>Seconds between changes of the noise.</summary>
    public float UpdateTime;
    public float Power = 0.5f;

    public sealed class TextureSettings
    {
        public Texture? Texture;
        public float Scale = 1;
    }
}

/// <summary>What the picture of a night sight looks like, unless the sight's own profile says otherwise.</summary>
public sealed class NightvisionSettings
{
    private static readonly ShaderProperty PowerId = ShaderProperty.Id("_Power"), ColorId = ShaderProperty.Id("_Color");
    private static readonly ShaderProperty VignetteColor = ShaderProperty.Id("_VignetteColor"), VignetteTex = ShaderProperty.Id("_VignetteTex");
    private static readonly ShaderProperty VignetteRadius = ShaderProperty.Id("_VignetteRadius"), VignetteSharpness = ShaderProperty.Id("_VignetteSharpness");
    private static readonly ShaderProperty NoiseTex = ShaderProperty.Id("_NoiseTex"), NoisePower = ShaderProperty.Id("_NoisePower");
    private static readonly ShaderProperty NoiseTileX = ShaderProperty.Id("_NoiseTileX"), NoiseTileY = ShaderProperty.Id("_NoiseTileY");
    private static readonly ShaderProperty NoiseOffsetX = ShaderProperty.Id("_NoiseOffsetX"), NoiseOffsetY = ShaderProperty.Id("_NoiseOffsetY");

    // Shader keywords, one for each mode, in the order of the enums.
    private static readonly string[] VignetteKeywords = ["Vignette_Off", "Vignette_Texture", "Vignette_Procedural"];
    private static readonly string[] NoiseKeywords = ["Noise_Off", "Noise_Texture", "Noise_Procedural"];

    /// <summary>Amplification of the picture.</summary>
    public float Power = 20;
    public VignetteSettings Vignette = new();
    public NoiseSettings Noise = new();
    public Color EffectColor = Color.Green;

    /// <param name="screen">Size of the picture in pixels.</param>
    public void UpdateMaterial(Material material, Vector2 noiseOffset, Int2 screen)
    {
        ThermalVisionProfile? custom = ThermalVisionUtil.ActiveProfile is { isCustomize: true } profile ? profile : null;
        material.Set(PowerId, Power);
        material.Set(ColorId, custom?.color ?? EffectColor);

        Choose(material, VignetteKeywords, (int)Vignette.Mode);
        material.Set(VignetteColor, Vignette.color);
        material.Set(VignetteTex, Vignette.Texture.Texture);
        material.Set(VignetteRadius, Vignette.Procedural.Radius);
        material.Set(VignetteSharpness, Vignette.Procedural.Sharpness);

        // Tile the noise by the shape of the screen, so that its grains stay square.
        Vector2 tiling = (Vector2)screen / Math.Min(screen.X, screen.Y) / Noise.Texture.Scale;
        Choose(material, NoiseKeywords, (int)Noise.Mode);
        material.Set(NoiseTex, Noise.Texture.Texture);
        material.Set(NoiseTileX, tiling.X);
        material.Set(NoiseTileY, tiling.Y);
        material.Set(NoiseOffsetX, noiseOffset.X);
        material.Set(NoiseOffsetY, noiseOffset.Y);
        material.Set(NoisePower, custom?.noiseIntensity ?? Noise.Power);
    }

    /// <summary>Enables the keyword of a mode and disables the others. An unknown mode leaves them as they are.</summary>
    private static void Choose(Material material, string[] keywords, int mode)
    {
        for (int i = 0; i < keywords.Length && mode >= 0 && mode < keywords.Length; i++)
            material.SetKeyword(keywords[i], i == mode);
    }
}
