namespace Vantrel.Core;

/// <summary>One view of a unit's camera.</summary>
public interface IPlayerCameraMode
{
    EPlayerCameraMode Mode { get; }

    /// <summary>Whether the player's key for the next camera can choose this mode.</summary>
    bool CanUserTrigger { get; }
    PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Cut;

    /// <summary>Called before the views of the modes are updated.</summary>
    void Update();
    void FixedUpdate();

    /// <summary>Updates the mode's view. <paramref name="view"/> keeps its values between frames.</summary>
    void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view) { }
    void OnEnter();
    void OnExit();
}

/// <summary>Modifies the final view: the lens, a shake.</summary>
public interface IPlayerCameraModifier
{
    void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame) { }
}

/// <summary>The target of a camera's modes.</summary>
public interface IPlayerCameraTarget
{
    BaseInitSystem? Owner { get; }

    /// <summary>The body of the unit.</summary>
    Transform? PoseRoot { get; }

    /// <summary>The pivot of the view around the unit.</summary>
    Transform? FollowTarget { get; }
}

public sealed record PlayerCameraTargetAdapter(BaseInitSystem? Owner, Transform? PoseRoot, Transform? FollowTarget) : IPlayerCameraTarget;
