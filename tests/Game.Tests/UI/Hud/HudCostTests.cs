using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>Memory that the HUD of a battle allocates.</summary>
public sealed class HudCostTests : IDisposable
{
    private const int Frames = 100;

    private readonly HudField _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void With_thirty_vehicles_in_view_they_leave_nothing_at_rest_and_little_while_the_player_looks_around()
    {
        _field.SpawnPlayer();
        MouseLockManager.Instance.AddLock(this);
        for (int i = 0; i < 30; i++)
            _field.Spawn("is3", new Vector3((i % 6 - 2.5f) * 14, 0, 70 + i / 6 * 20), TeamManager.GetEnemyTeam()).GetIdentity()!.Show(1000);

        (long still, long turning) bare = (UsualBytes(turn: 0), UsualBytes(turn: 2));
        _field.OpenDisplays();
        Assert.InRange(UsualBytes(turn: 0) - bare.still, long.MinValue, 500);
        Assert.InRange(UsualBytes(turn: 2) - bare.turning, long.MinValue, 12_000);
    }

    /// <summary>
    /// Bytes that a frame usually allocates: the median of many pairs of frames, which excludes updates of the timer.
    /// </summary>
    /// <param name="turn">Pixels by which the mouse moves in each frame.</param>
    private long UsualBytes(float turn)
    {
        Game.Run(5);
        long[] bytes = new long[Frames / 2];
        for (int frame = 0; frame < Frames; frame++)
        {
            Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(frame < Frames / 2 ? turn : -turn, 0) });
            long before = GC.GetAllocatedBytesForCurrentThread();
            Game.Run(0.02f);
            bytes[frame / 2] += GC.GetAllocatedBytesForCurrentThread() - before;
        }

        return bytes.Order().ElementAt(bytes.Length / 2) / 2;
    }
}
