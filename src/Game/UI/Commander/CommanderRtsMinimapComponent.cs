/*
 * Runs the battle minimap through a plugin host: activation finds its root control, registers the
 * plugins and starts it, Update ticks it, and deactivation stops it before the base clean-up.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Minimap with the units of both teams.</summary>
public sealed class CommanderRtsMinimapComponent : CommanderRtsComponent, IUpdatable
{
    private MinimapPluginHost _host = null!;

    public override void OnActivate()
    {
        _host = new MinimapPluginHost(MinimapUtil.Find<Control>(view.RtsMinimapPanel, "mm-root")!);
        _host.AddPlugin(new MinimapGridPlugin());
        _host.AddPlugin(new TacticalImagePlugin());
        _host.AddPlugin(new MinimapSceneIconPlugin());
        _host.AddPlugin(new MinimapSpawnPointPlugin());
        _host.AddPlugin(new MinimapCaptureZonePlugin());
        _host.AddPlugin(new RtsMinimapUnitPlugin(gameMode));
        _host.Start();
    }

    public void Update(float dt)
    {
        // No ticks during deployment or while the player drives a unit; the host itself stays
        // started.
        if (IsBattle && !IsActing)
            _host.Tick(dt);
    }

    public override void OnDeactivate()
    {
        _host.Stop();
        _host = null!;
        base.OnDeactivate();
    }
}
