namespace Vantrel.Core;

/// <summary>Controls the animation of a character: standing in a hatch, marching, posing.</summary>
public interface ICharacterAnimationController
{
    CharacterMonoComponent? character { get; set; }

    /// <summary>Called when the character is set and its animator is ready.</summary>
    void OnControllerInit();

    /// <summary>Called to set the IK goals of hands and feet.</summary>
    void OnAnimatorIK(int layerIndex);

    Task<AnimatorController?> GetAnimatorController();
    AnimatorCulling GetCullingMode();
    bool IsKeepAnimatorStateOnDisable();

    /// <summary>Called when the character is recycled.</summary>
    void DisposeController();
}

/// <summary>Base of controllers that are not components of an entity.</summary>
public abstract class AbstractCharacterAnimationController : ICharacterAnimationController, IDisposable
{
    public virtual CharacterMonoComponent? character { get; set; }

    public virtual void Dispose() { }
    public virtual void OnControllerInit() { }
    public virtual void OnAnimatorIK(int layerIndex) { }
    public abstract Task<AnimatorController?> GetAnimatorController();
    public virtual AnimatorCulling GetCullingMode() => AnimatorCulling.Never;
    public virtual bool IsKeepAnimatorStateOnDisable() => false;
    public virtual void DisposeController() => Dispose();
}
