namespace Vantrel.Core;

/// <summary>Lengthens every frame, to simulate a slow machine.</summary>
public sealed class GameLagSimMono : SceneComponent
{
    /// <summary>Minimum and maximum delay in milliseconds.</summary>
    public Vector2 gameLag = new(4, 6);

    /// <summary>A random generator of its own, so that the battle does not change.</summary>
    private readonly Rand _chance = new(1);

#pragma warning disable RS0030 // Blocking the thread is its purpose.
    protected override void OnFrame(float dt) => Thread.Sleep(Math.Max(0, (int)_chance.Range(gameLag.X, gameLag.Y)));
#pragma warning restore RS0030
}
