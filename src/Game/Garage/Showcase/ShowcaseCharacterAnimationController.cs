namespace Vantrel.Core.GameMode;

/// <summary>Idle animation of a character. Hair and straps swing while the turntable rotates.</summary>
public sealed class ShowcaseCharacterAnimationController(Transform showcaseTransform) : AbstractCharacterAnimationController
{
    private Quaternion _lastRotation = showcaseTransform.Rotation;

    public override Task<AnimatorController?> GetAnimatorController() =>
        SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<AnimatorController>("showcasevrmanimationcontroller.controller");

    public override bool IsKeepAnimatorStateOnDisable() => true;

    public override void Dispose()
    {
        character?.vrm10Instance?.ExternalForce = Vector3.Zero;
        character = null;
    }

    /// <summary>Swings hair and straps. Call this once a frame.</summary>
    public void OnTick()
    {
        Vector3 swing = Vector3.Transform(Vector3.UnitZ, _lastRotation) - Vector3.Transform(Vector3.UnitZ, showcaseTransform.Rotation);
        character?.vrm10Instance?.ExternalForce = swing * character.characterData!.externalForceFactor;
        _lastRotation = showcaseTransform.Rotation;
    }
}
