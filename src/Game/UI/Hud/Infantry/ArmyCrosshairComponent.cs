/*
 * Ties an ArmyCrosshairModel to the life of this component: created from the pawn's player data
 * and the view's icons on activation, moved on each update, and unbound from the player on
 * deactivation.
 */
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Updates the crosshair of the player's soldier.</summary>
public sealed class ArmyCrosshairComponent : ArmyUIComponent, IUpdatable
{
    private ArmyCrosshairModel? _crosshair;

    public override void OnActivate() =>
        _crosshair = new ArmyCrosshairModel(Container.playerData, view.staticCrossHair, view.crossHairUp, view.crossHairDown, view.crossHairLeft, view.crossHairRight);

    public void Update(float dt) => _crosshair?.OnUpdated(dt);

    public override void OnDeactivate()
    {
        _crosshair?.OnDestroyed();
        _crosshair = null;
        base.OnDeactivate();
    }
}
