/*
 * Moves the lids of a hatch to their open or closed angles and swaps in double-sided meshes while
 * the hatch is not closed. SetHatchState only chooses the target and enables Update, which turns
 * each lid at its own speed and, once none moves, disables itself and reports isSettled.
 * VehicleHatchManagementAttachment awaits PreHatchChanges before that call and PostHatchChanges
 * after it, so that the waiters can react.
 */
namespace Vantrel.Core;

/// <summary>A character for whom the hatches wait before and after they move, so that he can duck.</summary>
public interface IHatchWaiter
{
    Task PrepareHatchChanges(bool isOpen);
    Task PostHatchChanges(bool isOpen);
}

public readonly record struct VehicleHatchAttachmentComponentConfig(VehicleHatchAttachment Data);

/// <summary>Moves the lids of one hatch. Updated only while they move.</summary>
public sealed class VehicleHatchAttachmentComponent : GameComponent<VehicleHatchAttachmentComponentConfig>, IUpdatable
{
    private const float CloseEnough = 0.01f;

    private readonly List<IHatchWaiter> _hatchWaiters = [];
    /// <summary>
    /// Current angles in degrees, with the same indices as Parts. Empty until activation, so Update
    /// and ForceRefreshAngles have nothing to move before it.
    /// </summary>
    private float[] _activeAngles = [];
    private Mesh?[] _originalMeshes = [];
    private bool _isDoubleSided;

    /// <summary>Whether the hatch is open or opening.</summary>
    public bool isHatchOpened { get; private set; } = true;

    public PropValue<bool> isSettled { get; } = new(true);

    private VehicleHatchActivePart[] Parts => Config.Data.activeParts;

    /// <param name="isOpen">True to open the hatch, false to close it.</param>
    /// <param name="isForceRefresh">Whether the lids jump to the new state instead of moving there.</param>
    public void SetHatchState(bool isOpen, bool isForceRefresh)
    {
        isHatchOpened = isOpen;
        // Even a forced state is unsettled until the next Update, which finds no lid to move,
        // adjusts the meshes and then reports it.
        isSettled.Set(false);
        if (isForceRefresh)
            JumpToState();
        SetEnabled(true);
    }

    public bool IsHatchOpenedOrSemiOpen() => isHatchOpened || Config.Data.isSemiOpen;

    public void AddHatchWaiter(IHatchWaiter waiter) => _hatchWaiters.Add(waiter);
    public void RemoveHatchWaiter(IHatchWaiter waiter) => _hatchWaiters.Remove(waiter);

    /// <summary>
    /// The list is copied because a waiter may add or remove itself while its task starts, which
    /// would break the enumeration. Without waiters the task is complete at once.
    /// </summary>
    public Task PreHatchChanges(bool isOpen) => Task.WhenAll(_hatchWaiters.ToArray().Select(waiter => waiter.PrepareHatchChanges(isOpen)));
    public Task PostHatchChanges(bool isOpen) => Task.WhenAll(_hatchWaiters.ToArray().Select(waiter => waiter.PostHatchChanges(isOpen)));

    public void ForceRefreshAngles()
    {
        for (int i = 0; i < _activeAngles.Length; i++)
            ForceRefreshAngle(_activeAngles[i], i);
    }

    public void ForceRefreshAngle(float angle, int index)
    {
        if (Parts[index].activePartTransform is { Object.IsGone: false } lid)
            lid.LocalRotation = Turn.About(Parts[index].axis, angle);
    }

    public void ChangeDoubleSideState(bool isDoubleSided)
    {
        VehicleHatchAttachment data = Config.Data;
        // Renderers and meshes are paired by index; those without a partner keep what they have.
        for (int i = 0; i < Math.Min(_originalMeshes.Length, data.doubleSidedMeshes.Length); i++)
        {
            if (data.doubleSidedMeshFilters[i].Exists())
                data.doubleSidedMeshFilters[i].Mesh = isDoubleSided ? data.doubleSidedMeshes[i] : _originalMeshes[i];
        }

        _isDoubleSided = isDoubleSided;
    }

    public override void OnActivate()
    {
        base.OnActivate();
        // Remembered before the first swap, because ChangeDoubleSideState needs them to switch
        // back.
        _originalMeshes = [.. Config.Data.doubleSidedMeshFilters.Select(static renderer => renderer?.Mesh)];
        JumpToState();
    }

    public void Update(float dt)
    {
        bool hasMoved = false;
        for (int i = 0; i < _activeAngles.Length; i++)
        {
            float angleDelta = TargetOf(Parts[i]) - _activeAngles[i], step = Parts[i].moveSpeed * dt;
            if (MathF.Abs(angleDelta) <= CloseEnough)
                continue;
            // The last step lands exactly on the target. From 0 to 90 degrees at 120 a second and
            // a dt of 0.1, seven steps of 12 reach 84, and the eighth sets 90.
            _activeAngles[i] = MathF.Abs(angleDelta) <= step ? TargetOf(Parts[i]) : _activeAngles[i] + MathF.CopySign(step, angleDelta);
            ForceRefreshAngle(_activeAngles[i], i);
            hasMoved = true;
        }

        // A closing hatch keeps its double-sided meshes through its last moving update and loses
        // them in the next.
        if (_isDoubleSided != (hasMoved || isHatchOpened))
            ChangeDoubleSideState(!_isDoubleSided);
        if (hasMoved)
            return;

        // Disabled first, so that a listener of isSettled that starts a new movement does not have
        // its updates switched off again.
        SetEnabled(false);
        isSettled.Set(true);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        ChangeDoubleSideState(false);
        // Leaves the model closed whatever the state was; OnActivate sets the angles again from
        // isHatchOpened.
        for (int i = 0; i < Parts.Length; i++)
            ForceRefreshAngle(Parts[i].closeAngle, i);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        isHatchOpened = true;
        isSettled.Reset();
        _hatchWaiters.Clear();
        (_activeAngles, _originalMeshes, _isDoubleSided) = ([], [], false);
    }

    private float TargetOf(VehicleHatchActivePart part) => isHatchOpened ? part.activeAngle : part.closeAngle;

    private void JumpToState()
    {
        _activeAngles = [.. Parts.Select(TargetOf)];
        ForceRefreshAngles();
    }
}
