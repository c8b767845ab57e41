/*
 * Holds the player's settings for a sight: view range, thermal vision, zoom and binoculars. Three
 * isCustomize switches each open a group of rows in GetEditableFields, and SetPropertyInfos marks
 * those same switches to refresh the inspector when they change. A new switch that hides rows
 * therefore needs an entry in both methods.
 */
namespace Vantrel.Core.Data;

public sealed class DIYUserCustomizeSightProperty : DIYUserCustomizeBaseProperty
{
    public ToggleProperty hasThermalVision = new();
    public FloatClampToggleableProperty viewRange = new(320);
    public ToggleProperty isCustomizeThermalVision = new();
    public FloatClampToggleableProperty thermalVisionResolution = new(0.4f);
    public FloatClampToggleableProperty thermalVisionNoise = new(1);
    public ToggleProperty isCustomizeZoomProfile = new();
    public FloatClampToggleableProperty zoomMinRatio = new(1.9f);
    public FloatClampToggleableProperty zoomMaxRatio = new(3.5f);
    public ToggleProperty isCustomizeBinocularProfile = new();
    public EnumProperty<EBinocularType> binocularType = new(EBinocularType.Binocular);

    /// <summary>Whether the gun can be aimed while the player looks through the binoculars.</summary>
    public ToggleProperty isBinocularGunControllable = new();

    public override List<string> GetEditableFields(bool isAllFields)
    {
        List<string> fields = base.GetEditableFields(isAllFields);
        fields.AddRange([nameof(hasThermalVision), nameof(viewRange), nameof(isCustomizeThermalVision)]);
        // The rows follow isCustomizeThermalVision, not hasThermalVision, so the resolution and
        // noise can be listed for a sight that has thermal vision switched off.
        if (isAllFields || isCustomizeThermalVision.isEnabled)
            fields.AddRange([nameof(thermalVisionResolution), nameof(thermalVisionNoise)]);
        fields.Add(nameof(isCustomizeZoomProfile));
        if (isAllFields || isCustomizeZoomProfile.isEnabled)
            fields.AddRange([nameof(zoomMinRatio), nameof(zoomMaxRatio)]);
        fields.Add(nameof(isCustomizeBinocularProfile));
        if (isAllFields || isCustomizeBinocularProfile.isEnabled)
            fields.AddRange([nameof(binocularType), nameof(isBinocularGunControllable)]);
        return fields;
    }

    public override void SetPropertyInfos()
    {
        base.SetPropertyInfos();
        isCustomizeThermalVision.refreshOnChanged = true;
        isCustomizeZoomProfile.refreshOnChanged = true;
        isCustomizeBinocularProfile.refreshOnChanged = true;
        // Files do not store ranges, so they are set again for each loaded record. The defaults
        // lie inside them, such as 320 within 10 to 2000.
        viewRange.SetRange(10, 2000);
        thermalVisionResolution.SetRange(0.1f, 1);
        thermalVisionNoise.SetRange(0, 2);
        zoomMinRatio.SetRange(1, 50);
        zoomMaxRatio.SetRange(1, 50);
    }
}
