namespace Vantrel.Engine;

/// <summary>Moves everything that is animated, once a frame before cameras and nameplates look. It needs no picture.</summary>
public sealed class AnimationService : SceneService
{
    private readonly List<AnimationPlayer> _players = [];

    internal void Add(AnimationPlayer player) => _players.Add(player);
    internal void Remove(AnimationPlayer player) => _players.Remove(player);

    protected internal override void OnPose(float dt)
    {
        // An event may switch players on and off; one that misses a turn by that catches up in the next frame.
        for (int i = 0; i < _players.Count; i++)
        {
            AnimationPlayer player = _players[i];
            try
            {
                player.Advance(dt);
            }
            catch (Exception e)
            {
                EngineLog.Error($"The animation of '{player.Name}' failed: {e.Message}", e);
            }
        }
    }
}
