/*
 * Builds the graphics page and keeps the player's own option values while a preset is in force.
 * Rows edit the fields of two setting objects, Basics and Picture, and Apply then lets these
 * objects apply the chosen level, which may overwrite fields. Apply compares the options before
 * and after and stores each overwritten value under OwnValuesGroup. When the level is custom
 * again, it writes the stored values back and empties the group. AddRows discards stored values
 * that no longer count before it adds any row.
 */
using System.Globalization;
using System.Reflection;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Settings page for graphics: quality presets, or individual options.</summary>
public sealed partial class GameSettingGraphicXmlComponent : GameSettingXmlComponent
{
    /// <summary>
    /// Group of the custom properties with the player's own values that a preset has overwritten. Selecting "Custom" restores them, even after
    /// a restart. The first time, "Custom" has the values with which the page was built.
    /// </summary>
    internal const string OwnValuesGroup = "OwnGraphics";

    /// <summary>
    /// Key of a flag in the same group that tells whether this code has handled the custom level
    /// before. It is stored as a bool, so ForgetOwnValues, which clears the list of float
    /// properties, leaves it in place.
    /// </summary>
    private const string HasBeenCustomKey = "HasBeenCustom";

    /// <summary>The options that presets can change.</summary>
    private static readonly FieldInfo[] Options =
        [.. typeof(BaseGraphicSetting).GetFields().Concat(typeof(RPNGraphicSetting).GetFields()).Where(static option => option.FieldType.IsEnum || option.FieldType == typeof(float))];

    protected override Panel Content => view.GraphicContent;

    /// <summary>
    /// Both objects are looked up at each access, so lambdas and reflection work on the current
    /// ones.
    /// </summary>
    private static BaseGraphicSetting Basics => CommonDataManager.Instance.GetBaseGraphic();
    private static RPNGraphicSetting Picture => CommonDataManager.Instance.GetRPNGraphic();
    private static List<CommonData.CustomProperty<float>> Properties => CommonDataManager.Instance.GetCustomProperties<float>();

    protected override void AddRows(SettingRows rows)
    {
        // Stored values survive in one case only: a preset is active and the flag is set. On
        // Custom, the fields themselves hold the player's values and stored copies would be
        // outdated. On a preset without the flag, the group is emptied, and the next preset change
        // stores the values found then.
        bool isCustom = Basics.graphicLevel == EGraphicLevel.custom;
        if (isCustom)
            CommonDataManager.Instance.SetPropertyValue(OwnValuesGroup, HasBeenCustomKey, true);

        // An older version of the game selects "Custom" without restoring them. The player may have changed the options there since.
        if (isCustom || !CommonDataManager.Instance.GetPropertyValue(OwnValuesGroup, HasBeenCustomKey, false))
            ForgetOwnValues();
        rows.AddSection("GraphicLevel", "Graphic");
        AddLoadBar(rows);
        rows.AddOption("GraphicLevel", "GraphicLevel", () => ref Basics.graphicLevel);
        rows.AddOption("Vsync", "FrameRate", () => ref Basics.vsync);
        if (!GameDataManager.isMobile)
            rows.AddText("FullScreenKey", "FullScreenKey");
        // Shown only on Custom, because a preset could overwrite what the player sets here.
        rows.AddSections("CustomGraphicSection", () => Basics.graphicLevel == EGraphicLevel.custom, () =>
        {
            AddPostProcessing(rows);
            AddScene(rows);
            AddEffects(rows);
        });

        AddOptionsOutsidePresets(rows);
        AddVehicles(rows);
        if (GameDataManager.IsDEGraphic)
            AddIndirectLight(rows);
    }

    /// <summary>
    /// Works in an order that matters: restore the player's values on Custom, take a snapshot,
    /// apply the level, then store what it overwrote. Restoring must come first so that the level
    /// is applied with the player's values.
    /// </summary>
    protected override void Apply()
    {
        if (Basics.graphicLevel == EGraphicLevel.custom)
        {
            CommonDataManager.Instance.SetPropertyValue(OwnValuesGroup, HasBeenCustomKey, true);
            foreach (FieldInfo option in Options)
            {
                // Values are stored as floats, so an enum goes through int: a stored 2 becomes the
                // member with value 2. Enum values up to 16,777,216 survive this exactly. An
                // option without a stored value keeps its current one, as no preset has changed
                // it.
                if (FindOwnValue(option) is { value: var own })
                    option.SetValue(RecordOf(option), option.FieldType.IsEnum ? Enum.ToObject(option.FieldType, (int)own) : own);
            }

            // The fields hold the player's values again. Copies left behind would undo later edits
            // at the next Apply on Custom.
            ForgetOwnValues();
        }

        // Must be taken before the two calls below, which can overwrite the fields.
        object?[] before = Array.ConvertAll(Options, Read);
        Basics.ApplyGraphic();
        Picture.ApplyGraphic(Basics.graphicLevel);
        foreach ((FieldInfo option, object? own) in Options.Zip(before))
        {
            // Stores a value only the first time a preset overwrites it. If the player's 20
            // becomes 0 under one preset and 10 under the next, the first change stores 20 and the
            // second leaves it, since the 0 was never the player's. An option that the first
            // preset left alone still holds the player's value and is stored when a later one
            // changes it.
            if (!Equals(own, Read(option)) && FindOwnValue(option) is null)
                CommonDataManager.Instance.SetPropertyValue(OwnValuesGroup, option.Name, Convert.ToSingle(own, CultureInfo.InvariantCulture));
        }
    }

    private static object? Read(FieldInfo option) => option.GetValue(RecordOf(option));
    /// <summary>
    /// The options come from two classes, and reflection needs the object that the field belongs
    /// to.
    /// </summary>
    private static object RecordOf(FieldInfo option) => option.DeclaringType == typeof(BaseGraphicSetting) ? Basics : Picture;
    private static void ForgetOwnValues() => Properties.RemoveAll(static property => property.group == OwnValuesGroup);

    /// <summary>
    /// Returns null if nothing is stored for the option. The key is the field's name without its
    /// class, so option names must differ between the two setting classes, and after a field is
    /// renamed its stored value is no longer found.
    /// </summary>
    private static CommonData.CustomProperty<float>? FindOwnValue(FieldInfo option) =>
        Properties.Find(property => property.group == OwnValuesGroup && property.key == option.Name);

    /// <summary>
    /// Shows how heavy the current options are as a bar with a verdict. The template must exist and
    /// contain both named parts.
    /// </summary>
    private void AddLoadBar(SettingRows rows)
    {
        Control row = RootUI.GetTemplate("tpl-load-bar")!.Clone();
        ProgressBar fill = row.Part<ProgressBar>("gen_ThermalFill");
        TextBlock verdict = row.Part<TextBlock>("gen_ThermalLabel");
        rows.Add(row);
        // The estimate is made anew at each refresh from the live settings, so the bar also
        // follows changes made by a preset.
        rows.AddRefresher(() =>
        {
            float cost = GraphicsCostEstimate.Estimate(Basics, Picture);
            fill.Value = cost;
            fill.Classes.Set("heavy", cost >= GraphicsCostEstimate.Heavy);
            // Tests the higher limit first. A cost exactly at a limit belongs to the higher class,
            // so Heavy itself reads as heavy, in line with the bar's style class above.
            verdict.Text = LocalizationManager.Get(cost >= GraphicsCostEstimate.Heavy ? "LoadHeavy" : cost >= GraphicsCostEstimate.Moderate ? "LoadModerate" : "LoadLight");
        });
    }

    private static void AddPostProcessing(SettingRows rows)
    {
        rows.AddSection("RpnAdvance", "Picture");
        bool bearsTemporal = !GameDataManager.isMobile || ConsoleCommandManager.Instance.enableFSR2Mobile;
        // On mobile, only off and FSR1 are offered unless the FSR2 switch is on. Null sets no
        // restriction here.
        rows.AddOption("Fsr", "Upscaling", () => ref Picture.fsr, choices: bearsTemporal ? null : [EFsrOption.closed, EFsrOption.FSR1]);
        // This group and the next have opposite conditions, so one render scale row applies at a
        // time: a free scale without upscaling, or the upscaler's quality level under the same
        // label.
        rows.AddGroup("RenderScaleRow", () => Picture.fsr == EFsrOption.closed, () => rows.AddOption("RenderScale", "RenderScale", () => ref Picture.renderScale_v1));
        rows.AddGroup("FsrDetailSection", () => Picture.fsr != EFsrOption.closed, () =>
        {
            rows.AddOption("FsrQuality", "RenderScale", () => ref Picture.fsrQuality);
            rows.AddSlider("FsrSharpness", "Sharpness", () => ref Picture.fsrSharpen, 0, 1);
        });
        rows.AddOption("Antialiasing", "Antialiasing", () => ref Picture.isFxaa);
        rows.AddOption("Hdr", "HighDynamicRange", () => ref Picture.isHDR);
        rows.AddOption("Bloom", "Bloom", () => ref Picture.isBloom);
        rows.AddOption("Tonemapping", "Tonemapping", () => ref Picture.isTonemapping);
        rows.AddOption("ColorAdjustment", "ColorAdjustment", () => ref Picture.isColorAdjustment);
        // The sliders depend on colour adjustment and keep their values while it is off.
        rows.AddGroup("PostProcessSection", () => Picture.isColorAdjustment.ToBool(), () =>
        {
            rows.AddSlider("Saturation", "Saturation", () => ref Picture.saturation, -100, 100, "0");
            rows.AddSlider("Exposure", "Exposure", () => ref Picture.exposure, -2, 2);
            rows.AddSlider("Contrast", "Contrast", () => ref Picture.contrast, -100, 100, "0");
        });
        rows.AddOption("MotionBlur", "MotionBlur", () => ref Picture.isMotionBlur);
        rows.AddGroup("MotionBlurRow", () => Picture.isMotionBlur.ToBool(),
            () => rows.AddSlider("MotionBlurIntensity", "Strength", () => ref Picture.motionBlurIntensity, 0, 1, "0.00"));
    }

    private static void AddScene(SettingRows rows)
    {
        rows.AddSection("GraphicGame", "Landscape");
        rows.AddOption("TextureQuality", "TextureQuality", () => ref Basics.textureQuality);
        rows.AddOption("Anisotropic", "TextureFiltering", () => ref Basics.anisotropic);
        rows.AddOption("Lod", "LevelOfDetail", () => ref Basics.lod);
        rows.AddOption("ViewDistance", "ViewDistance", () => ref Basics.viewDistance);
        rows.AddOption("Shadow", "Shadow", () => ref Picture.isShadowMask);
        rows.AddOption("ShadowDistance", "ShadowDistance", () => ref Picture.shadowDistanceLevel);
        rows.AddOption("ShadowQuality", "ShadowQuality", () => ref Picture.shadowQualityLevel);
        rows.AddOption("Flora", "Grass", () => ref Picture.isFoliage);
        rows.AddOption("Fog", "Fog", () => ref Picture.isFog);
        rows.AddOption("TerrainDeform", "TerrainDeform", () => ref Basics.isTerrainDeform);
        rows.AddGroup("DEGraphicSection", () => GameDataManager.IsDEGraphic, () => rows.AddOption("SkyQuality", "SkyQuality", () => ref Picture.skyQuality));
    }

    private static void AddEffects(SettingRows rows)
    {
        rows.AddSection("GraphicEffect", "Effects");
        rows.AddOption("VfxQuality", "EffectQuality", () => ref Basics.vfxQuality);
        rows.AddOption("VfxCollision", "EffectCollision", () => ref Basics.vfxCollisionQuality);
        rows.AddOption("SoftParticle", "SoftParticles", () => ref Basics.isSoftParticle);
        rows.AddOption("OpaqueTexture", "EngineHeat", () => ref Picture.isOpaqueTexture);
        rows.AddOption("AdvanceTrack", "MovingTracks", () => ref Basics.susptionOption_v2);
        rows.AddText("AdvanceTrackText", "ForLaterVehicles");
        // The new quality needs a rebuilt vehicle to show, so the row shares the reload used for
        // shaders.
        rows.AddOption("TrackQuality", "TrackQuality", () => ref Picture.trackQuality, ReloadMaterials);
        rows.AddOption("TrackMark", "TrackMarks", () => ref Basics.isTrackMark);
        rows.AddOption("DamageStick", "ShotMarks", () => ref Basics.isDamageStick);
        rows.AddOption("ModuleThumbnail", "ModuleStatus", () => ref Basics.moduleStatus);
        rows.AddOption("ModuleDamageReplay", "DamageReplay", () => ref Basics.moduleDamageReplay);
    }

    /// <summary>Adds options that presets do not change.</summary>
    private void AddOptionsOutsidePresets(SettingRows rows)
    {
        rows.AddSection("GraphicBasic", "General");

        // Other editions always use the simplest ocean, regardless of the setting.
        rows.AddGroup("OceanQualityRow", () => GameDataManager.IsDEGraphic, () => rows.AddOption("OceanQuality", "OceanQuality", () => ref Basics.oceanQuality_v3));
        List<PoolResourceDescription> packs = ExternalPoolResourceManager.Instance.GetIdentifiers();
        // Appears from two packs on. The setter stores the guid in Basics, but the getter asks the
        // manager which pack is the target, so the row shows the manager's answer and not simply
        // the stored guid.
        rows.AddGroup("VfxRow", () => packs.Count > 1, () => rows.AddChoice("Vfx", "EffectPack",
            () => ExternalPoolResourceManager.Instance.GetTargetGuid() ?? "", guid => Basics.poolOverrideGuid = guid,
            packs.Select(static pack => (pack.guid, pack.displayName))));
        AddShaders(rows);
    }

    private static void AddVehicles(SettingRows rows)
    {
        // Added outside the custom section, so these rows remain available on presets too.
        rows.AddSection("GraphicVehicle", "VehiclesInBattle");
        rows.AddOption("KeepWreckage", "KeepWreckage", () => ref Basics.isKeepWreckage);
        rows.AddOption("BotCamouflage", "BotCamouflage", () => ref Basics.isBotCamouflage);
        rows.AddOption("DynamicOcclusion", "HideUnseen", () => ref Basics.isDynamicOcclusion);
        rows.AddOption("DynamicDust", "Dirt", () => ref Basics.isDynamicDustEffect_v2);
        // Speed and maximum matter for each mode except closed, so the test is against that one
        // member and a new mode would show them as well.
        rows.AddGroup("DynamicDustDetailSection", () => Basics.isDynamicDustEffect_v2 != EDynamicDustEffect.closed, () =>
        {
            rows.AddSlider("DynamicDustSpeed", "DirtSpeed", () => ref Basics.dynamicDustSpeed, 0, 5);
            rows.AddSlider("DynamicDustIntensity", "DirtMost", () => ref Basics.maxDynamicDustIntensity_v2, 0, 1);
        });
    }

    /// <summary>
    /// Called only for the DE graphics edition, so the rows need no check of their own. The two
    /// sliders appear once global illumination is on.
    /// </summary>
    private static void AddIndirectLight(SettingRows rows)
    {
        rows.AddSection("GI", "GlobalIllumination");
        rows.AddOption("GlobalIllumination", "GlobalIllumination", () => ref Picture.globalIllumination);
        rows.AddGroup("GIDetailSection", () => Picture.globalIllumination.ToBool(), () =>
        {
            rows.AddSlider("IlluminationIntensity", "Strength", () => ref Picture.globalIlluminationIntensity, 0, 2, "0.00");
            rows.AddSlider("AmbientOcclusion", "AmbientOcclusion", () => ref Picture.globalIlluminationOccluderDistance, 0, 2, "0.00");
        });
    }
}
