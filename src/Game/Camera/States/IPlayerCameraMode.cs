namespace Vantrel.Core;

/// <summary>One way of showing the unit.</summary>
public interface IPlayerCameraMode
{
    EPlayerCameraMode Mode { get; }

    /// <summary>The player's key for the next camera may choose it.</summary>
    bool CanUserTrigger { get; }
    PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Cut;

    /// <summary>Once a frame, before any view is asked for.</summary>
    void Update();
    void FixedUpdate();

    /// <summary>Writes the mode's view. <paramref name="view"/> still holds that of the last frame.</summary>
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

    /// <summary>The transform that they orbit.</summary>
    Transform? PoseRoot { get; }

    /// <summary>The transform that they follow.</summary>
    Transform? FollowTarget { get; }
}

public sealed record PlayerCameraTargetAdapter(BaseInitSystem? Owner, Transform? PoseRoot, Transform? FollowTarget) : IPlayerCameraTarget;
