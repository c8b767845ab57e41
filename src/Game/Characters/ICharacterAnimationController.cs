namespace Vantrel.Core;

/// <summary>Decides what a person does: stand in a hatch, march, pose.</summary>
public interface ICharacterAnimationController
{
    CharacterMonoComponent? character { get; set; }

    /// <summary>The person is known, and its animator ready.</summary>
    void OnControllerInit();

    /// <summary>The moment to give hands and feet their goals.</summary>
    void OnAnimatorIK(int layerIndex);

    Task<AnimatorController?> GetAnimatorController();
    AnimatorCulling GetCullingMode();
    bool IsKeepAnimatorStateOnDisable();

    /// <summary>The person goes back into the pool.</summary>
    void DisposeController();
}

/// <summary>For controllers that are no part of an entity.</summary>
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
