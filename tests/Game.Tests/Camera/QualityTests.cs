using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class QualityTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1);

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(EGraphicLevel.middle, 15, 23, false)]
    [InlineData(EGraphicLevel.middle, 15, 26, true)]
    [InlineData(EGraphicLevel.middle, 25, 26, false)]
    [InlineData(EGraphicLevel.custom, 15, 26, false)]
    public void A_machine_that_is_too_slow_gets_simpler_pictures(EGraphicLevel level, int framesPerSecond, int seconds, bool isDegraded)
    {
        BaseGraphicSetting setting = CommonDataManager.Instance.GetBaseGraphic();
        setting.graphicLevel = level;
        for (int i = 0; i < seconds * framesPerSecond; i++)
            _game.Host.StepFrame(1f / framesPerSecond);
        Assert.Equal(isDegraded, setting.isAdaptiveDegraded);
    }

    [Fact]
    public void Behind_other_windows_the_game_is_slow_on_purpose()
    {
        ((HeadlessDisplay)SceneHost.Current.Service<DisplayService>().Display).Focused = false;
        for (int i = 0; i < 400; i++)
            _game.Host.StepFrame(0.1f);
        Assert.False(CommonDataManager.Instance.GetBaseGraphic().isAdaptiveDegraded);
    }

    [Fact]
    public void Haze_and_grass_of_every_map_follow_the_settings()
    {
        _game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        Atmosphere sky = Scene.Create("Sky").Add<Atmosphere>(static sky => sky.FogDensity = 0.002f);
        Atmosphere clearSky = Scene.Create("Clear sky").Add<Atmosphere>(static sky => sky.HasFog = false);
        Light lamp = Scene.Create("Lamp").Add<Light>();
        TerrainRenderer ground = Scene.Create("Ground").Add<TerrainRenderer>();
        RPNGraphicSetting setting = CommonDataManager.Instance.GetRPNGraphic();

        Choose(EToggleDefaultOption.closed);
        Assert.Equal((false, 0, false), (!sky.IsFogMuted, ground.GrassDistance, lamp.Shadows));
        Choose(EToggleDefaultOption.opened);
        Assert.Equal((true, 35, true), (!sky.IsFogMuted, ground.GrassDistance, lamp.Shadows));
        Assert.False(clearSky.HasFog, "a map without fog got some");

        void Choose(EToggleDefaultOption option)
        {
            setting.isFog = setting.isFoliage = setting.isShadowMask = option;
            setting.ApplyGraphic(EGraphicLevel.custom);
            _game.Run(1.1f);
        }
    }
}
