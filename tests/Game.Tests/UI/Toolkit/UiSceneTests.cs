using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiSceneTests : IDisposable
{
    private readonly SceneHost _host;

    public UiSceneTests()
    {
        UiToolkit.Start(() => new GameTheme());
        _host = new SceneHost(new StepClock());
    }

    private UiHost Ui => _host.Service<UiService>().Ui;

    public void Dispose() => _host.Dispose();

    [Fact]
    public void A_canvas_is_shown_with_its_object_and_its_button_keeps_the_click_from_the_game()
    {
        SceneObject screen = Scene.Create("Screen");
        UiCanvas canvas = screen.Add<UiCanvas>(c => c.Markup = new UiMarkup("avares://Game.Tests/UiSample.axaml"));
        int clicks = 0;
        Button button = canvas.Root.FindControl<Button>("gen_DeployButton")!;
        button.Click += (_, _) => clicks++;
        _host.StepFrame(0.02f);

        Assert.Equal([true, true], Click(button));
        Assert.Equal(1, clicks);
        screen.Active = false;
        _host.StepFrame(0.02f);
        Assert.Equal([false, false], Click(button));
        Assert.Equal(1, clicks);
        screen.Destroy();
        _host.StepFrame(0.02f);
        Assert.Empty(Ui.Documents.Children);
    }

    /// <summary>Clicks, and returns which events of press and release the interface handled.</summary>
    private bool[] Click(Button button)
    {
        InputDevices devices = _host.Service<InputDevices>();
        Vector2 at = Ui.ToScreen(button.TranslatePoint(new Point(5, 5), Ui.Root) ?? default);
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = at });
        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = at });
        _host.StepFrame(0.02f);
        return [devices.IsClaimed(0), devices.IsClaimed(1)];
    }
}
