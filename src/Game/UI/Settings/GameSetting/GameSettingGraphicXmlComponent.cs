namespace Vantrel.Core;

/// <summary>Graphics: a level for everything, or each option by itself.</summary>
public sealed class GameSettingGraphicXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        BaseGraphicSetting basics = CommonDataManager.Instance.GetBaseGraphic();
        RPNGraphicSetting picture = CommonDataManager.Instance.GetRPNGraphic();
        rows.AddSection("Graphic");
        rows.AddOption("GraphicLevel", basics.graphicLevel, value =>
        {
            basics.graphicLevel = value;
            Fill();
        });
        rows.AddOption("FrameRate", basics.vsync, value => basics.vsync = value);
        if (basics.graphicLevel == EGraphicLevel.custom)
        {
            AddPixels(rows, picture);
            AddScene(rows, basics, picture);
            AddEffects(rows, basics, picture);
        }

        AddBattle(rows, basics);
    }

    protected override void Apply()
    {
        EGraphicLevel level = CommonDataManager.Instance.GetBaseGraphic().graphicLevel;
        CommonDataManager.Instance.GetBaseGraphic().ApplyGraphic();
        CommonDataManager.Instance.GetRPNGraphic().ApplyGraphic(level);
    }

    private void AddPixels(SettingRows rows, RPNGraphicSetting picture)
    {
        rows.AddSection("Picture");
        rows.AddOption("Upscaling", picture.fsr, value =>
        {
            picture.fsr = value;
            Fill();
        }, EFsrOption.closed, EFsrOption.FSR1);
        if (picture.fsr == EFsrOption.closed)
        {
            rows.AddOption("RenderScale", picture.renderScale_v1, value => picture.renderScale_v1 = value);
        }
        else
        {
            rows.AddOption("RenderScale", picture.fsrQuality, value => picture.fsrQuality = value);
            rows.AddSlider("Sharpness", picture.fsrSharpen, 0, 1, value => picture.fsrSharpen = value);
        }

        rows.AddOption("Antialiasing", picture.isFxaa, value => picture.isFxaa = value);
        rows.AddOption("HighDynamicRange", picture.isHDR, value => picture.isHDR = value);
        rows.AddOption("Bloom", picture.isBloom, value => picture.isBloom = value);
        rows.AddOption("Tonemapping", picture.isTonemapping, value => picture.isTonemapping = value);
        rows.AddOption("ColorAdjustment", picture.isColorAdjustment, value =>
        {
            picture.isColorAdjustment = value;
            Fill();
        });
        if (!picture.isColorAdjustment.ToBool())
            return;

        rows.AddSlider("Saturation", picture.saturation, -100, 100, value => picture.saturation = value, "0");
        rows.AddSlider("Exposure", picture.exposure, -2, 2, value => picture.exposure = value);
        rows.AddSlider("Contrast", picture.contrast, -100, 100, value => picture.contrast = value, "0");
    }

    private static void AddScene(SettingRows rows, BaseGraphicSetting basics, RPNGraphicSetting picture)
    {
        rows.AddSection("Landscape");
        rows.AddOption("TextureQuality", basics.textureQuality, value => basics.textureQuality = value);
        rows.AddOption("TextureFiltering", basics.anisotropic, value => basics.anisotropic = value);
        rows.AddOption("LevelOfDetail", basics.lod, value => basics.lod = value);
        rows.AddOption("ViewDistance", basics.viewDistance, value => basics.viewDistance = value);
        rows.AddOption("Shadow", picture.isShadowMask, value => picture.isShadowMask = value);
        rows.AddOption("ShadowDistance", picture.shadowDistanceLevel, value => picture.shadowDistanceLevel = value);
        rows.AddOption("ShadowQuality", picture.shadowQualityLevel, value => picture.shadowQualityLevel = value);
        rows.AddOption("Grass", picture.isFoliage, value => picture.isFoliage = value);
        rows.AddOption("Fog", picture.isFog, value => picture.isFog = value);
    }

    private static void AddEffects(SettingRows rows, BaseGraphicSetting basics, RPNGraphicSetting picture)
    {
        rows.AddSection("Effects");
        rows.AddOption("EffectQuality", basics.vfxQuality, value => basics.vfxQuality = value);
        rows.AddOption("EffectCollision", basics.vfxCollisionQuality, value => basics.vfxCollisionQuality = value);
        rows.AddOption("SoftParticles", basics.isSoftParticle, value => basics.isSoftParticle = value);
        rows.AddOption("EngineHeat", picture.isOpaqueTexture, value => picture.isOpaqueTexture = value);
        rows.AddOption("MovingTracks", basics.susptionOption_v2, value => basics.susptionOption_v2 = value);
        rows.AddOption("TrackMarks", basics.isTrackMark, value => basics.isTrackMark = value);
        rows.AddOption("ShotMarks", basics.isDamageStick, value => basics.isDamageStick = value);
    }

    /// <summary>What no level decides.</summary>
    private void AddBattle(SettingRows rows, BaseGraphicSetting basics)
    {
        rows.AddSection("VehiclesInBattle");
        if (basics.graphicLevel == EGraphicLevel.custom)
            rows.AddOption("ModuleStatus", basics.moduleStatus, value => basics.moduleStatus = value);
        rows.AddOption("KeepWreckage", basics.isKeepWreckage, value => basics.isKeepWreckage = value);
        rows.AddOption("BotCamouflage", basics.isBotCamouflage, value => basics.isBotCamouflage = value);
        rows.AddOption("HideUnseen", basics.isDynamicOcclusion, value => basics.isDynamicOcclusion = value);
        rows.AddOption("Dirt", basics.isDynamicDustEffect_v2, value =>
        {
            basics.isDynamicDustEffect_v2 = value;
            Fill();
        });
        if (basics.isDynamicDustEffect_v2 == EDynamicDustEffect.closed)
            return;

        rows.AddSlider("DirtSpeed", basics.dynamicDustSpeed, 0, 5, value => basics.dynamicDustSpeed = value);
        rows.AddSlider("DirtMost", basics.maxDynamicDustIntensity_v2, 0, 1, value => basics.maxDynamicDustIntensity_v2 = value);
    }
}
