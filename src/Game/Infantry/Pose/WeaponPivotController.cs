namespace Vantrel.Core.FPS;

public struct WeaponPivotControllerConfig
{
    public Animator animator;
}

/// <summary>Keeps the node in a soldier's right hand that carries his weapons. Its axes are the same in every model: X along the fingers, Z to the thumb.</summary>
public sealed class WeaponPivotController : GameComponent<WeaponPivotControllerConfig>
{
    private Transform? _pivot;
    private HumanoidBoneFrame _rightHand;
    private Vector3 _weaponOffset;

    public Transform Pivot => _pivot!;

    public void SetWeaponConfig(ArmyWeaponSlotConfig? config)
    {
        _weaponOffset = config?.weaponPositionOffset ?? Vector3.Zero;
        SyncPivot();
    }

    public void SyncPivot()
    {
        if (_rightHand.IsValid)
            _pivot?.SetLocalPose(_rightHand.LocalPosition(_weaponOffset), _rightHand.RestInv);
    }

    public override void OnDeactivate()
    {
        DestroyPivot();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        // Destroy the pivot here too: a soldier who is removed during his assembly was never active, and so is not deactivated.
        DestroyPivot();
        base.OnRecycled();
        SetEnabled(true);
        (_rightHand, _weaponOffset) = (default, default);
    }

    protected override void OnInit()
    {
        _rightHand = new HumanoidRestPose(Config.animator).Frame(HumanBone.RightHand);
        _pivot = Scene.Create("WeaponPivot", _rightHand.Bone ?? Config.animator.Transform).Transform;
        SyncPivot();
    }

    private void DestroyPivot()
    {
        ArmyAimRig.DestroyNode(_pivot);
        _pivot = null;
    }
}
