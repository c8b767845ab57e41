namespace Vantrel.Core;

/// <summary>Makes every frame longer, to see what the game does on a slow machine.</summary>
public sealed class GameLagSimMono : SceneComponent
{
    /// <summary>The least and the most milliseconds.</summary>
    public Vector2 gameLag = new(4, 6);

    /// <summary>Of its own, so that the battle stays the same.</summary>
    private readonly Rand _chance = new(1);

#pragma warning disable RS0030 // Holding the thread up is its whole job.
    protected override void OnFrame(float dt) => Thread.Sleep(Math.Max(0, (int)_chance.Range(gameLag.X, gameLag.Y)));
#pragma warning restore RS0030
}
