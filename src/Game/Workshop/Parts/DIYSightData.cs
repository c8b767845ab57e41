/*
 * Describes a sight part and combines its own values with the player's, which are looked up in the
 * placed part's rule. The two value getters fall back on the part's fields, whereas the static
 * TryGet methods yield a profile just when the player has switched that customization on.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Data;

[StoredName("DIYSightData")]
public sealed class DIYSightData : DIYBaseData
{
    public bool hasThermal;
    public float viewRange = 400;

    /// <summary>
    /// Starts the player's values from the part's own, so that a newly placed sight shows the range
    /// and thermal vision it is built with.
    /// </summary>
    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        var values = new DIYUserCustomizeSightProperty();
        values.hasThermalVision.SetValue(hasThermal);
        values.viewRange.SetValue(viewRange);
        return values;
    }

    /// <summary>
    /// There is no check of isEnabled, unlike for the range. A stored false therefore overrides a
    /// part with thermal vision, since the fallback applies to null alone.
    /// </summary>
    public bool GetHasThermal(DIYUserDefined.Rule rule) => Properties<DIYUserCustomizeSightProperty>(rule)?.hasThermalVision.GetValue() ?? hasThermal;

    /// <summary>
    /// With a part range of 400 and a player's value of 900, the result is 900 if that value is
    /// enabled and 400 if not.
    /// </summary>
    public float GetViewRange(DIYUserDefined.Rule rule) => Properties<DIYUserCustomizeSightProperty>(rule) is { viewRange.isEnabled: true } own ? own.viewRange.GetValue() : viewRange;

    public static bool TryGetThermalVisionProfile(DIYUserDefined.Rule rule, [NotNullWhen(true)] out ThermalVisionProfile? profile)
    {
        // Null both when the rule has no sight properties and when the switch is off, so callers
        // can't tell these cases apart.
        profile = Properties<DIYUserCustomizeSightProperty>(rule) is { isCustomizeThermalVision.isEnabled: true } own
            ? new ThermalVisionProfile { isCustomize = true, resolution = own.thermalVisionResolution.GetValue(), noiseIntensity = own.thermalVisionNoise.GetValue() }
            : null;
        return profile is not null;
    }

    public static bool TryGetZoomProfileData(DIYUserDefined.Rule rule, [NotNullWhen(true)] out ZoomProfileData? profile)
    {
        // One switch governs both ratios, so neither can be customized without the other.
        profile = Properties<DIYUserCustomizeSightProperty>(rule) is { isCustomizeZoomProfile.isEnabled: true } own
            ? new ZoomProfileData { minRatio = own.zoomMinRatio.GetValue(), maxRatio = own.zoomMaxRatio.GetValue() }
            : null;
        return profile is not null;
    }

    public static bool TryGetBinocularProfile(DIYUserDefined.Rule rule, [NotNullWhen(true)] out BinocularProfile? profile)
    {
        profile = Properties<DIYUserCustomizeSightProperty>(rule) is { isCustomizeBinocularProfile.isEnabled: true } own
            ? new BinocularProfile { binocularType = own.binocularType.GetValue(), isGunControllable = own.isBinocularGunControllable.GetValue() }
            : null;
        return profile is not null;
    }
}
