namespace Vantrel.Core.FPS;

/// <summary>Hit boxes of a soldier, and the point that bots aim at.</summary>
public sealed class ArmyCharacterReferences : SceneComponent
{
    private const float BotPointHeightRatio = 0.78f;

    /// <summary>The soldier's capsules. The index of each is that of its row in <see cref="ArmyHitBoxBuilder.BoneDefs"/>.</summary>
    public InternalModule[] armyModules = [];
    public SceneObject BotPoint = null!;

    /// <summary>Moves the bots' aim point with the soldier's height: bots must not aim over a soldier who crouches.</summary>
    public void FollowHeight(float height) => BotPoint.Transform.LocalPosition = new Vector3(0, height * BotPointHeightRatio, 0);

    /// <summary>Removes the capsules that are not below this object. Their parent is a model that returns to its pool, or nothing.</summary>
    public void RemoveCapsules()
    {
        foreach (InternalModule capsule in armyModules)
        {
            if (!capsule.Object.IsGone && !capsule.Transform.IsBelow(Transform))
                capsule.Object.DestroyNow();
        }

        armyModules = [];
    }
}
