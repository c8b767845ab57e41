namespace Vantrel.Engine;

/// <summary>Advances all animations once a frame, before cameras and nameplates read the poses. Works without rendering.</summary>
public sealed class AnimationService : SceneService
{
    private readonly List<AnimationPlayer> _players = [];
    private readonly List<Animator> _animators = [];
    private readonly List<VrmInstance> _avatars = [];

    internal void Add(AnimationPlayer player) => _players.Add(player);
    internal void Remove(AnimationPlayer player) => _players.Remove(player);
    internal void Add(Animator animator) => _animators.Add(animator);
    internal void Remove(Animator animator) => _animators.Remove(animator);
    internal void Add(VrmInstance avatar) => _avatars.Add(avatar);
    internal void Remove(VrmInstance avatar) => _avatars.Remove(avatar);

    protected internal override void OnAnimate(float dt)
    {
        Advance(_players, dt, static (player, dt) => player.Advance(dt));
        Advance(_animators, dt, static (animator, dt) => animator.Advance(dt));

        // Advance the avatars last: hair and straps hang on bones, which have their final poses by now.
        Advance(_avatars, dt, static (avatar, dt) => avatar.Advance(dt));
    }

    private static void Advance<T>(List<T> all, float dt, Action<T, float> advance) where T : SceneComponent
    {
        // The handler of an event may enable or disable players, which changes the list. A player that misses its turn goes on in the next
        // frame.
        for (int i = 0; i < all.Count; i++)
        {
            T one = all[i];
            try
            {
                advance(one, dt);
            }
            catch (Exception e)
            {
                EngineLog.Error($"The animation of '{one.Name}' failed: {e.Message}", e);
            }
        }
    }
}
