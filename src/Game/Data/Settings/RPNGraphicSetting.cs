/*
 * Stores the options that ApplyGraphic hands to the renderer. Unless the level is custom,
 * ApplyGraphic first overwrites many of these fields with a preset, so edits to them last only at
 * the custom level. Read post effects and global illumination through their Get properties, which
 * report closed where the game does not support them.
 */
namespace Vantrel.Core;

public enum EVehicleShader { UnLit = 0, SimpleLit = 1, Lit = 2, Custom = 3 }

public enum EFsrOption { closed = 0, FSR1 = 1, FSR22 = 2 }

/// <summary>Graphics: what the renderer does for a picture.</summary>
[LuaApi(IsCopied = true)]
public sealed partial class RPNGraphicSetting
{
    /// <summary>The set of vehicle materials that is used if <see cref="vehicleShader"/> is <see cref="EVehicleShader.Custom"/>.</summary>
    public string vehicleShaderOverrideGuid = "";
    public EVehicleShader vehicleShader = EVehicleShader.Lit;
    /// <summary>
    /// Needs its initializer: this enum has no member numbered 0.
    /// </summary>
    public ELevelLessOption trackQuality = ELevelLessOption.middle;
    public EToggleDefaultOption isHDR;
    public EToggleDefaultOption isFog = EToggleDefaultOption.opened;
    public EToggleDefaultOption isShadowMask = EToggleDefaultOption.opened;
    public ELevelMoreOption shadowDistanceLevel = ELevelMoreOption.middle;
    /// <summary>
    /// Each level doubles the shadow resolution: 256 shifted by 2 gives 1024 for high.
    /// </summary>
    public ELevelMoreOption shadowQualityLevel = ELevelMoreOption.high;
    public EToggleDefaultOption isFoliage = EToggleDefaultOption.opened;
    public EToggleOption isOpaqueTexture;
    public ELevelMoreMoreOption renderScale_v1 = ELevelMoreMoreOption.middle;
    public EFsrOption fsr;
    /// <summary>
    /// On a 1440-line desktop screen, high gives 720 / 1440 = 0.5, which SetRenderScale raises to
    /// 0.75.
    /// </summary>
    public ELevelMoreOption fsrQuality;
    [ValueRange(0, 1)] public float fsrSharpen = 0.5f;
    public EToggleOption isFxaa;
    public EToggleOption isMotionBlur;
    [ValueRange(0, 1)] public float motionBlurIntensity = 0.1f;
    public EToggleOption isBloom = EToggleOption.opened;
    public EToggleOption isColorAdjustment = EToggleOption.opened;
    [ValueRange(-100, 100)] public float saturation = 10;
    [ValueRange(-2, 2)] public float exposure = 0.3f;
    [ValueRange(-100, 100)] public float contrast;
    public EToggleOption isTonemapping = EToggleOption.opened;
    public ELevelMoreMoreOption skyQuality = ELevelMoreMoreOption.middle;
    public EToggleOption cloudDepthBlend;
    public EToggleOption globalIllumination;
    [ValueRange(0, 2)] public float globalIlluminationIntensity = 0.5f;
    [ValueRange(0, 2)] public float globalIlluminationOccluderDistance = 0.725f;

    /// <inheritdoc cref="BaseGraphicSetting.isAdaptiveDegraded"/>
    [NotStored] public bool isAdaptiveDegraded;
}
