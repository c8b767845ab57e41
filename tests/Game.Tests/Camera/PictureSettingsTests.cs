/*
 * Applies graphics settings and reads the profile they write, which lies over the game's own look.
 * A switched-off effect is written as a neutral value that covers the look, while a switched-on
 * effect is left null so that the look shows through.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class PictureSettingsTests
{
    [Fact]
    public void Switching_an_effect_off_overrides_the_look_of_the_game_and_switching_it_on_shows_it_again()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => GameRoot.IsValid, atMostSeconds: 30);
        PostVolume[] volumes = [Scene.Find("BaseLookVolume")!.Get<PostVolume>()!, Scene.Find("SettingsVolume")!.Get<PostVolume>()!];
        PostProfile settings = volumes[1].Profile!;
        RPNGraphicSetting graphics = CommonDataManager.Instance.GetRPNGraphic();

        (graphics.isBloom, graphics.isTonemapping, graphics.isColorAdjustment, graphics.saturation) = (EToggleOption.closed, EToggleOption.closed, EToggleOption.closed, 25);
        graphics.ApplyGraphic(EGraphicLevel.custom);
        // The saturation of 25 stays stored in the settings but has no effect while colour
        // adjustment is closed.
        Assert.Equal((0f, ToneMapping.None, 0f), (settings.BloomIntensity, settings.ToneMapping, settings.Saturation));

        (graphics.isBloom, graphics.isTonemapping, graphics.isColorAdjustment) = (EToggleOption.opened, EToggleOption.opened, EToggleOption.opened);
        graphics.ApplyGraphic(EGraphicLevel.custom);
        Assert.Equal((null, null, 25f), (settings.BloomIntensity, settings.ToneMapping, settings.Saturation));
        // A null only shows bloom again if the look beneath has some.
        Assert.True(volumes[0].Profile!.BloomIntensity > 0);
    }
}
