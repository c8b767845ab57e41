namespace Vantrel.Core;

/// <summary>Lengthens every frame, to simulate a slow machine.</summary>
public sealed class GameLagSimMono : SceneComponent
{
    /// <summary>Minimum and maximum delay in milliseconds.</summary>
    public Vector2 gameLag = new(4, 6);

    /// <summary>A separate random generator, so that the delays do not change the random events of the battle.</summary>
    private readonly Rand _chance = new(1);

#pragma warning disable RS0030 // Blocking the thread is its purpose.
    protected override void OnFrame(float dt) => Thread.Sleep(Math.Max(0, (int)_chance.Range(gameLag.X, gameLag.Y)));
#pragma warning restore RS0030
}
