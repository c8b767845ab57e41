namespace Vantrel.Core.FPS;

/// <summary>Makes a person a soldier. He moves whether he is seen or not: his bones carry what can be hit, and the muzzle.</summary>
public sealed class ArmyCharacterAnimationController : AbstractCharacterAnimationController
{
    public const string ControllerName = "armyvrmanimationcontroller.controller";

    public override async Task<AnimatorController?> GetAnimatorController() =>
        await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<AnimatorController>(ControllerName)
        ?? throw new InvalidOperationException($"No package provides '{ControllerName}', without which soldiers cannot move.");
}
