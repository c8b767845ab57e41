namespace Vantrel.Core.FPS;

/// <summary>Animation controller of a soldier. Not culled: his bones carry the hit boxes and the muzzle.</summary>
public sealed class ArmyCharacterAnimationController : AbstractCharacterAnimationController
{
    public const string ControllerName = "armyvrmanimationcontroller.controller";

    public override async Task<AnimatorController?> GetAnimatorController() =>
        await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<AnimatorController>(ControllerName)
        ?? throw new InvalidOperationException($"No package provides '{ControllerName}', without which soldiers cannot move.");
}
