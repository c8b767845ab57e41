namespace Vantrel.Core;

// The colours of a pattern: its own, or the player's choice for a vehicle and a season.
public sealed partial class CamouflageData
{
    /// <summary>Default opacity of the pattern on the paint, from 0 to 1.</summary>
    private const float Cover = 0.4f;

    private static readonly ShaderProperty Pattern = ShaderProperty.Id("_CamoPatternMap");
    private static readonly ShaderProperty PatternScale = ShaderProperty.Id("_CamoPatternMap_ST");
    private static readonly ShaderProperty ColorPattern = ShaderProperty.Id("_CamoColorTex");
    private static readonly ShaderProperty Share = ShaderProperty.Id("_Lerp");
    private static readonly (ShaderProperty Tint, eCamoChannel Channel)[] Tints =
    [
        (ShaderProperty.Id("_CamoBlackTint"), eCamoChannel.D),
        (ShaderProperty.Id("_CamoRedTint"), eCamoChannel.R),
        (ShaderProperty.Id("_CamoGreenTint"), eCamoChannel.G),
        (ShaderProperty.Id("_CamoBlueTint"), eCamoChannel.B)
    ];

    /// <param name="overrides">Colours that replace the pattern's own; if null, the player's for this vehicle.</param>
    public Color GetCamoMaskColor(string vehicleName, eCamoChannel channel, MapData.Season season, List<VehicleCamoMaskColor>? overrides)
    {
        overrides ??= PlayersColors(vehicleName);
        if (overrides.Find(one => one.camoChannel == channel && one.camoSeason == season) is { } own)
            return own.camoColor;

        return channel switch
        {
            eCamoChannel.R => r,
            eCamoChannel.G => g,
            eCamoChannel.B => b,
            eCamoChannel.D => d,
            _ => new Color(1, 1, 1)
        };
    }

    /// <summary>Sets the player's colour for a vehicle, without saving the profile.</summary>
    public void SetCamoMaskColor(string vehicleName, eCamoChannel channel, MapData.Season season, Color color)
    {
        List<VehicleCamoMaskColor> colors = PlayersColors(vehicleName);
        VehicleCamoMaskColor? known = colors.Find(one => one.camoChannel == channel && one.camoSeason == season);
        if (known is null)
            colors.Add(known = new VehicleCamoMaskColor { camoChannel = channel, camoSeason = season });
        known.camoColor = color;
    }

    public void ClearCamoMaskColor(string vehicleName, eCamoChannel channel, MapData.Season season) =>
        PlayersColors(vehicleName).RemoveAll(one => one.camoChannel == channel && one.camoSeason == season);

    /// <summary>Applies the pattern to a vehicle's material.</summary>
    public void SetMaterial(string vehicleName, MapData.Season season, Material material, List<VehicleCamoMaskColor>? overrides)
    {
        foreach ((ShaderProperty tint, eCamoChannel channel) in Tints)
            material.Set(tint, GetCamoMaskColor(vehicleName, channel, season, overrides));
        material.Set(Pattern, mask);
        material.Set(PatternScale, new Vector4(uvScale, 0, 0));
        material.Set(Share, Cover);
        material.SetKeyword("_KEYWORD_ENABLE_CAMO_COLOR_TEX", texType == TexType.RGBTex);
        if (texType == TexType.RGBTex)
            material.Set(ColorPattern, mask);
    }

    /// <summary>The player's colours for a vehicle. There are none for a vehicle without a name.</summary>
    private static List<VehicleCamoMaskColor> PlayersColors(string vehicleName) =>
        vehicleName.Length > 0 ? AchievementManager.Instance.GetVehicleCamoData(vehicleName).camoMaskColors : [];
}
