using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Settings;

/// <summary>What the player changes in the settings holds at once.</summary>
public sealed class SettingScreenTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public SettingScreenTests()
    {
        _game.Click(_game.View<GaragePanel_ViewBinding>().SettingButton);
        _game.RunUntil(() => IsOpen, atMostSeconds: 5);
    }

    private static bool IsOpen => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL);
    private static InputAction Brake => InputActionManager.Instance.gameControl.Ground.HandBrake;
    private SettingPanel_ViewBinding View => _game.View<SettingPanel_ViewBinding>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_level_sets_everything_and_custom_shows_each_option()
    {
        RenderPipeline pipeline = _game.Host.Service<RenderPipeline>();
        _game.Click(View.GraphicTab);
        Assert.Null(Row("ShadowQuality"));
        int before = pipeline.Quality.ShadowMapSize;
        Step("GraphicLevel");
        Assert.True(pipeline.Quality.ShadowMapSize > before);
        Step("GraphicLevel");
        Step("GraphicLevel");
        Assert.Equal(EGraphicLevel.custom, CommonDataManager.Instance.GetBaseGraphic().graphicLevel);

        before = pipeline.Quality.ShadowMapSize;
        Control shadows = Row("ShadowQuality")!;
        shadows.BringIntoView();
        Step("ShadowQuality", "picker-prev");
        Assert.Equal(before / 2, pipeline.Quality.ShadowMapSize);
    }

    [Fact]
    public void Another_key_is_taken_at_once_shows_its_conflict_and_can_be_given_up_again()
    {
        _game.Click(View.MappingTab);
        _game.ScrollAndClick(KeyOf("HandBrake"));
        Assert.True(View.RebindOverlay.IsVisible);
        _game.Press(Key.Escape);
        Assert.False(View.RebindOverlay.IsVisible);
        Assert.True(IsOpen);

        _game.Click(KeyOf("HandBrake"));
        _game.Click(View.RebindCancelButton);
        Assert.False(View.RebindOverlay.IsVisible);
        Assert.Empty(CommonDataManager.Instance.GetControlSetting().overrideKeyList);

        _game.Click(KeyOf("HandBrake"));
        _game.Press(Key.Q);
        Assert.Equal("Q", KeyOf("HandBrake").Content);
        Assert.Contains(LocalizationManager.Get("MachineGun"), (string)ToolTip.GetTip(KeyOf("HandBrake"))!);
        Assert.Contains("conflict", KeyOf("MachineGun").Classes);

        _game.Press(Key.Escape);
        Assert.False(IsOpen);
        InputActionManager.Instance.AddUsage(this);
        _game.Hold(Key.Q);
        Assert.True(Brake.IsPressed);
        _game.LetGo(Key.Q);

        CommonDataManager.Instance.ResetBinding();
        _game.Hold(Key.Q);
        Assert.False(Brake.IsPressed);
        _game.LetGo(Key.Q);
        Assert.Empty(_game.Errors);
    }

    private Control? Row(string key) => GarageVisit.Row(View.Content, key);

    private void Step(string key, string way = "picker-next") => GarageVisit.Step(_game, View.Content, key, way);

    private Button KeyOf(string action) => Row(action)!.GetLogicalDescendants().OfType<Button>().First();
}
