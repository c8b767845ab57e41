/*
 * Connects the local player's input to the vehicle whose entity carries this behaviour. Activation
 * registers a usage with the input manager, and AddListeners hands one shared binder to the parts
 * of the entity that take player input. RemoveListeners then undoes all bindings through that
 * binder, so the parts need not be asked again. The hit, supply and tick callbacks are empty here.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>The local player's side of a ground vehicle, there as long as the player drives it.</summary>
public sealed partial class VehiclePlayerBehavior : GameComponent, IVehiclePawnBehavior
{
    private readonly PlayerInputBinder _inputBinder = new();
    private readonly List<IPawnInputBinding> _bindings = [];

    public BattleVehiclePawn? VehiclePawn { get; set; }

    /// <summary>
    /// The cast throws for a pawn of another type; null passes. PawnPossession sets this before the
    /// behaviour joins the entity.
    /// </summary>
    IPawn? IPawnBehavior.Pawn { set => VehiclePawn = (BattleVehiclePawn?)value; }

    public override void OnActivate()
    {
        base.OnActivate();
        InputActionManager.Instance.AddUsage(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // Only parts that are on the entity at this moment are asked to bind.
        Entity.GetAll(_bindings);
        foreach (IPawnInputBinding part in _bindings)
            part.BindPlayerInput(_inputBinder);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _inputBinder.UnbindAll();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveUsage(this);
    }

    public bool CanUserControlGun() => true;
    /// <summary>
    /// Read from the settings at each call, so nothing has to be refreshed here when the player
    /// changes the option.
    /// </summary>
    public bool IsAutoSubstituteCrew() => CommonDataManager.Instance.GetMiscSetting().isAutoSubstituteCrew_v2.ToBool();

    /// <summary>The player's own wreck always goes.</summary>
    public bool IsKeepWreckage() => false;

    public void Tick() { }
    public void FixedTick() { }
    public void OnPawnApplyHitDamage(IBaseFireSystem? fireOwner, long bulletUid) { }
    public void OnPawnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid) { }
    public void OnPawnRicochet(IBaseFireSystem? fireOwner, long bulletUid) { }
    public void OnDeadActionCalled(EDeadActionType deadActionType) { }
    public void OnCollisionEnter(Collision collision) { }
    public void SupplyAmmunition(SupplyState supplyState, float duration) { }
    public void SupplyHP(SupplyState supplyState, float duration) { }
    public void WaterDrown(SupplyState supplyState, float duration) { }

    public override void OnRecycled()
    {
        base.OnRecycled();
        VehiclePawn = null;
        _bindings.Clear();
    }
}
