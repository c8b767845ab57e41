using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>Whatever equipment a vehicle has, no other element may cover its touch buttons.</summary>
public sealed class TouchLayoutTests : IDisposable
{
    /// <summary>Vehicles with more buttons than usual.</summary>
    private static readonly string[] Fullest = ["t55", "m1a1", "gepard", "osa", "hummel", "kestrel", "bastion", "vt1", "m901", "m4_flame", "t80u", "bm21"];

    private readonly HudField _field = new();
    private readonly SortedSet<string> _faults = [];

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void No_button_lies_on_another_in_any_layout_or_view()
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        settings.InputDeviceType = InputDeviceType.ForceTouchScreen;
        Game.Display.SetSize(new Int2(1366, 768));
        _field.OpenDisplays();
        foreach ((int number, string vehicle) in Fullest.Index())
        {
            settings.ControlType = settings.CarControlType = (MobileControllerType)(number % 3);
            VehicleInitSystem tank = _field.SpawnPlayer(vehicle);
            Look(vehicle);
            tank.vehicleComponents.playerCamera!.ToggleZoomState();
            Look(vehicle);
            tank.Object.Destroy();
            Game.Run(0.1f);
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
        Assert.Empty(Game.Errors);
    }

    private void Look(string vehicle)
    {
        Game.Run(0.3f);
        (Control Element, Rect Area)[] controls =
        [
            .. Game.Ui().Documents.GetVisualDescendants().OfType<Control>()
                .Where(element => (element is Button or TouchControl or Joystick || element.Classes.Contains("g-radar")) && Game.IsSeen(element))
                .Select(element => (element, new Rect(element.Bounds.Size).TransformToAABB(element.TransformToVisual(Game.Ui().Root)!.Value)))
        ];

        Assert.True(controls.Length > 10);

        // The buttons are round: their corners may overlap.
        foreach ((int number, (Control one, Rect area)) in controls.Index())
        {
            foreach ((Control other, Rect otherArea) in controls[..number])
            {
                if (!other.IsVisualAncestorOf(one) && Core(area).Intersects(Core(otherArea)))
                    _faults.Add($"{vehicle}: {one.Name} {area} lies on {other.Name} {otherArea}");
            }
        }

        static Rect Core(Rect area) => area.Deflate(0.15 * Math.Min(Math.Min(area.Width, area.Height), 130));
    }
}
