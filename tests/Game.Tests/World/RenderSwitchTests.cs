/*
 * Checks that graphics settings and requests for effects reach the renderer. Each test starts a
 * game of its own, changes a setting or asks for an effect, and reads the outcome from the
 * pipeline's quality, the camera's components or the registered readers of the scene depth. Some
 * changes take effect at once, while others need a frame to run first.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>The renderer's switches that settings, views and the photo camera control.</summary>
public sealed class RenderSwitchTests
{
    [Theory, InlineData(1080), InlineData(1440), InlineData(2160)]
    public void No_preset_draws_fewer_lines_than_the_one_below(int height)
    {
        using HeadlessGame game = Start();
        // The width follows from 16:9 in whole numbers: 1080 lines give 1920 columns, 2160 give
        // 3840.
        game.Display.SetSize(new Int2(height * 16 / 9, height));
        RPNGraphicSetting settings = CommonDataManager.Instance.GetRPNGraphic();
        float[] scales = [.. ((EGraphicLevel[])[EGraphicLevel.low, EGraphicLevel.middle, EGraphicLevel.high, EGraphicLevel.ultra]).Select(ScaleAt)];
        // Equals its own sorted copy only if no scale is below the one before it. Equal neighbours
        // are allowed.
        Assert.Equal(scales.Order(), scales);

        // The player's own setting applies unchanged.
        settings.fsrQuality = ELevelMoreOption.low;
        // The low quality means 360 lines at all three heights, so the scale is 1/3 at 1080 and
        // 1/6 at 2160.
        Assert.Equal(360, ScaleAt(EGraphicLevel.custom) * height, 0.1f);
        game.Display.SetSize(new Int2(1280, 720));
        game.Run(0.1f);
        // The custom level is still active from the last ScaleAt. With 720 lines the same 360 make
        // a scale of 0.5, and resizing the display is enough to bring it about.
        Assert.Equal(0.5f, RpnPipelineUtils.Current!.Quality.RenderScale);

        float ScaleAt(EGraphicLevel level)
        {
            settings.ApplyGraphic(level);
            return RpnPipelineUtils.Current!.Quality.RenderScale;
        }
    }

    [Fact]
    public void The_temporal_upscaler_follows_the_settings_and_keeps_the_cheap_smoothing_off()
    {
        using HeadlessGame game = Start();
        SceneObject eye = Scene.Create("eye");
        eye.KeepAcrossScenes();
        eye.Add<Camera>();
        eye.Add<RPNVolumeManager>();
        // The test doesn't add the upscaler itself; it is on the camera's object after this run.
        game.Run(0.1f);
        Weather.DrawnBattle.Choose(static settings => (settings.fsr, settings.fsrQuality, settings.isFxaa) = (EFsrOption.FSR22, ELevelMoreOption.middle, EToggleOption.opened));
        TemporalUpscaler upscaler = eye.Get<TemporalUpscaler>()!;
        // FXAA is off although its setting is open, because the temporal upscaler already smooths
        // the picture.
        Assert.Equal((true, 0.5f, false, true), (upscaler.Enabled, upscaler.Scale, RpnPipelineUtils.Current!.Quality.EnableFxaa, SceneDepth.Readers.HasFlag(ESceneDepthReader.Fsr2)));

        Weather.DrawnBattle.Choose(static settings => settings.fsr = EFsrOption.closed);
        // With the upscaler closed the untouched FXAA setting applies again, and the upscaler no
        // longer asks for the scene depth.
        Assert.Equal((false, true, false), (upscaler.Enabled, RpnPipelineUtils.Current.Quality.EnableFxaa, SceneDepth.Readers.HasFlag(ESceneDepthReader.Fsr2)));
    }

    [Fact]
    public void The_fog_of_war_lasts_until_its_last_user_has_gone()
    {
        using HeadlessGame game = Start();
        RenderPipeline pipeline = RpnPipelineUtils.Current!;
        RPNQualityManager quality = RPNQualityManager.Instance;
        // Without a mask shader the request returns null. It must not count as a user either, or
        // the removals below would come out one too late.
        Replace(null);
        Assert.Null(quality.AddRtsFogOfWarRef(out _));

        Replace(Shaders.Get("blur"));
        Assert.NotNull(quality.AddRtsFogOfWarRef(out _));
        quality.AddRtsFogOfWarRef(out _);
        // Two users hold the fog. The first removal leaves one and the fog stays, the second
        // leaves none and it goes out, and a surplus third changes nothing.
        Assert.Equal([true, false, false], Enumerable.Range(0, 3).Select(_ =>
        {
            quality.RemoveRtsFogOfWarRef();
            return pipeline.Find<RtsFogOfWarRenderFeature>()!.Active && SceneDepth.Readers.HasFlag(ESceneDepthReader.RtsFogOfWar);
        }).ToList());

        void Replace(Shader? mask)
        {
            pipeline.Remove(pipeline.Find<RtsFogOfWarRenderFeature>()!);
            pipeline.Add(new RtsFogOfWarRenderFeature { Active = false, FogShader = Shaders.Get("blur"), MaskShader = mask });
        }
    }

    [Fact]
    public void The_common_edition_has_its_own_look_and_no_weather()
    {
        using HeadlessGame game = Start(EClientType.Common);
        PostProfile look = Scene.Find("BaseLookVolume")!.Get<PostVolume>()!.Profile!;
        // The look-up texture arrives some time after the start, so the profile is complete only
        // after this wait.
        game.RunUntil(() => look.LookUp is not null, atMostSeconds: 10);
        Assert.Equal((ToneMapping.Neutral, false), (look.ToneMapping, DynamicWeatherManager.Instance.CanApply));

        RPNVolumeSystem.SetDepthOfFieldOverride(20, strength: 2);
        DepthOfField field = Scene.Find("SessionOverrideVolume")!.Get<PostVolume>()!.Profile!.DepthOfField!;
        // The aperture is rounded to two decimals because it is a computed float.
        Assert.Equal((150, 1.4f, true), (field.FocalLength, MathF.Round(field.Aperture, 2), RPNVolumeSystem.HasSessionOverrides));
        RPNVolumeSystem.ClearSessionOverrides();
        Assert.False(RPNVolumeSystem.HasSessionOverrides);
        Assert.Empty(game.Errors);
    }

    private static HeadlessGame Start(EClientType? edition = null) => HeadlessGame.Start(1, new Edition { ClientType = edition });
}
