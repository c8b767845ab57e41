/*
 * Checks what the player's settings become once applied: render quality, frame pacing, detail of
 * maps and language. Each case gets a new headless game with the two managers the settings need,
 * and setting objects of its own that are not taken from the profile. The tests fill those
 * objects, Apply passes them to the game, and the assertions read the result back from the render
 * pipeline or the display.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class SettingsTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, static () =>
    {
        SceneObject root = Scene.Create("Managers");
        root.Add<CommonDataManager>();
        root.Add<RPNQualityManager>();
    });
    private readonly BaseGraphicSetting _graphics = new();
    private readonly RPNGraphicSetting _renderer = new();

    public void Dispose() => _game.Dispose();

    /// <summary>The render scales of the upper two levels are their target heights over the 1080 lines of the display, but no less than that of "middle".</summary>
    [Theory]
    [InlineData(EGraphicLevel.low, false, 0.5f, 1, 256, 1, 1, 0.4f)]
    [InlineData(EGraphicLevel.middle, false, 0.75f, 2, 512, 0, 4, 0.6f)]
    [InlineData(EGraphicLevel.high, false, 0.75f, 3, 1024, 0, 4, 0.8f)]
    [InlineData(EGraphicLevel.ultra, false, 1, 3, 2048, 0, 16, 2)]
    [InlineData(EGraphicLevel.ultra, true, 1, 3, 512, 0, 1, 2)]
    public void A_graphics_level_sets_the_picture(EGraphicLevel level, bool isDegraded, float scale, int cascades, int shadowMap, int skippedLevels, int anisotropy, float detail)
    {
        _graphics.graphicLevel = level;
        // Both objects have a flag of their own and each decides about its part of the picture, so
        // they must be set together.
        _graphics.isAdaptiveDegraded = _renderer.isAdaptiveDegraded = isDegraded;
        RenderQuality quality = Apply();
        Assert.Equal((scale, cascades, shadowMap), (quality.RenderScale, quality.ShadowCascades, quality.ShadowMapSize));
        Assert.Equal((skippedLevels, anisotropy, detail), (quality.SkippedTextureLevels, quality.Anisotropy, quality.LodBias));
    }

    /// <summary>
    /// The letters "HD" do not decide, as a Radeon with them begins at "middle", and neither does
    /// the maker, as Iris Xe does too.
    /// </summary>
    [Theory]
    [InlineData("Mesa Intel(R) UHD Graphics 620 (KBL GT2)", EGraphicLevel.low)]
    [InlineData("Intel(R) HD Graphics 630", EGraphicLevel.low)]
    [InlineData("Mesa Intel(R) Graphics (ADL-N)", EGraphicLevel.low)]
    [InlineData("Intel(R) Iris(R) Xe Graphics", EGraphicLevel.middle)]
    [InlineData("AMD Radeon HD 7900 Series", EGraphicLevel.middle)]
    public void Small_graphics_chips_begin_with_simple_pictures(string renderer, EGraphicLevel level) =>
        Assert.Equal(level, BaseGraphicSetting.FirstLevelFor(renderer));

    /// <summary>
    /// At "ultra" the bias of the map is doubled: 0.5 becomes 1 on phones and 3 becomes 6 on
    /// desktops.
    /// </summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 6)]
    public void A_map_has_one_bias_of_detail_for_phones_and_one_for_desktops(bool isMobile, float bias) =>
        Assert.Equal(bias, BaseGraphicSetting.GetLodBias(new MapData { mobileLodBias = 0.5f, desktopLodBias = 3 }, ELevelMoreOption.ultra, isMobile));

    [Fact]
    public void The_custom_level_is_the_players_own()
    {
        _graphics.graphicLevel = EGraphicLevel.custom;
        // Neither flag may have an effect here, since a custom level is not degraded.
        _graphics.isAdaptiveDegraded = _renderer.isAdaptiveDegraded = true;
        _renderer.shadowDistanceLevel = ELevelMoreOption.ultra;
        _renderer.isFxaa = EToggleOption.opened;
        _graphics.vsync = EVsyncOption.v_sync;
        RenderQuality quality = Apply();
        // Four cascades are more than the three of the "ultra" preset, so they can only come from
        // the player's shadow distance.
        Assert.Equal((4, 300, true, 1024), (quality.ShadowCascades, quality.ShadowDistance, quality.EnableFxaa, quality.ShadowMapSize));
        Assert.True(_game.Host.Service<DisplayService>().Display.Pacing.VSync);
    }

    /// <summary>
    /// For Chinese the region decides between the two scripts. Unknown or empty languages fall back
    /// to English, and an explicit choice wins over the system, as "ms" does on a German one.
    /// </summary>
    [Theory]
    [InlineData(ELangOption.system_lang, "xx", "XX", ELangOption.en)]
    [InlineData(ELangOption.system_lang, "zh", "CN", ELangOption.cn)]
    [InlineData(ELangOption.system_lang, "zh", "TW", ELangOption.trcn)]
    [InlineData(ELangOption.system_lang, "uk", "UA", ELangOption.ua)]
    [InlineData(ELangOption.system_lang, "ms", "MY", ELangOption.ms)]
    [InlineData(ELangOption.system_lang, "", "", ELangOption.en)]
    [InlineData(ELangOption.ms, "de", "DE", ELangOption.ms)]
    public void The_language_is_the_players_or_that_of_the_system(ELangOption chosen, string language, string region, ELangOption used)
    {
        ((HeadlessDisplay)_game.Host.Service<DisplayService>().Display).Locale = new PlayerLocale(language, region);
        Assert.Equal(used, new MiscSetting { langOption = chosen }.GetLang());
    }

    /// <summary>
    /// The renderer's settings take the level from the basic ones, so both must be applied before
    /// the quality is read.
    /// </summary>
    private RenderQuality Apply()
    {
        _graphics.ApplyGraphic();
        _renderer.ApplyGraphic(_graphics.graphicLevel);
        return _game.Host.Service<RenderPipeline>().Quality;
    }
}
