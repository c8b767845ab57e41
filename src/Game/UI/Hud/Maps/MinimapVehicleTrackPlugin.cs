using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>The vehicles: the player's as an arrow with the circle of its view, friends as discs, and enemies as diamonds while they are spotted.</summary>
public sealed class MinimapVehicleTrackPlugin : MinimapPlugin
{
    private readonly Dictionary<Identity, Control> _icons = [];
    private readonly List<Identity> _gone = [];

    public override void Tick(float deltaTime)
    {
        foreach (Identity identity in Identity.GlobalTeamList)
            Show(identity);

        foreach ((Identity identity, Control icon) in _icons)
        {
            if (Identity.GlobalTeamList.Contains(identity))
                continue;

            Host.Overlay.Children.Remove(icon);
            _gone.Add(identity);
        }

        foreach (Identity identity in _gone)
            _icons.Remove(identity);
        _gone.Clear();
    }

    public override void Stop()
    {
        foreach (Control icon in _icons.Values)
            Host.Overlay.Children.Remove(icon);
        _icons.Clear();
    }

    private void Show(Identity identity)
    {
        BaseInitSystem vehicle = identity.baseInitSystem!;
        if (!vehicle.IsAlive)
            return;

        bool isOwn = vehicle.IsLocalPlayer();
        if (!_icons.TryGetValue(identity, out Control? icon))
        {
            icon = Host.GetTemplate(isOwn ? "tpl-player-item" : identity.IsEnemy ? "tpl-enemy-item" : "tpl-friend-item")!.CloneInto(Host.Overlay);
            _icons.Add(identity, icon);
        }

        icon.IsVisible = isOwn || !identity.IsEnemy || !identity.IsHidden();
        if (!icon.IsVisible)
            return;

        Host.Place(icon, vehicle.GetPosition());
        if (isOwn)
            ShowOwn(icon, vehicle);
    }

    private void ShowOwn(Control icon, BaseInitSystem vehicle)
    {
        Vector3 forward = vehicle.GetBotPoint()?.Forward ?? Vector3.UnitZ;
        UDocUIUtil.FindElement<Control>(icon, "arrow")!.RenderTransform = new RotateTransform(MathF.Atan2(forward.X, forward.Z) * Turn.ToDegrees);
        double reach = vehicle.GetViewDistance() / Host.WorldBounds.Width * Host.Overlay.Bounds.Width * 2;
        if (!double.IsFinite(reach))
            return;

        Control circle = UDocUIUtil.FindElement<Control>(icon, "view-range")!;
        circle.Width = circle.Height = reach;
    }
}
