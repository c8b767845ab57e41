/*
 * Holds the visibility and drive values of a hull and offers the drive values through
 * ITrackHullProperty. The getters hand out the property objects, not plain numbers, so callers see
 * the switch as well as the value and share the object with the record. isTrackController is not
 * stored and starts as true, so it has to be set again on each loaded record whose hull has no
 * track drive.
 */
namespace Vantrel.Core.Data;

public sealed class DIYUserCustomizeHullProperty : DIYUserCustomizeBaseProperty, ITrackHullProperty
{
    /// <summary>False for boats, walkers and vehicles moved by scripts, which ignore all values of the drive.</summary>
    [NotStored] public bool isTrackController = true;

    public DisplayTitleLabelProperty HullTitleLabel = new("HullLabel", true);
    public ToggleProperty hullVisiblity = new(true);
    public FloatToggleableProperty engineTorque = new(3500);
    public FloatToggleableProperty reversingEngineTorque = new(3500);
    public FloatToggleableProperty brakeTorque = new(25000);
    public FloatToggleableProperty maxSpeed = new(60);
    public FloatToggleableProperty minSpeed = new(15);
    public FloatToggleableProperty steerTorque = new(5);
    public FloatToggleableProperty maxAngularVelocity = new(35);

    public FloatToggleableProperty GetEngineTorque() => engineTorque;
    public FloatToggleableProperty GetReversingEngineTorque() => reversingEngineTorque;
    public FloatToggleableProperty GetBrakeTorque() => brakeTorque;
    public FloatToggleableProperty GetMaxSpeed() => maxSpeed;
    public FloatToggleableProperty GetMinSpeed() => minSpeed;
    public FloatToggleableProperty GetSteerTorque() => steerTorque;
    public FloatToggleableProperty GetMaxAngularVelocity() => maxAngularVelocity;

    /// <summary>
    /// This record has no mass, so the result is false and the 0 must not be used as one.
    /// </summary>
    public bool TryGetMass(out int mass)
    {
        mass = 0;
        return false;
    }

    /// <summary>
    /// isAllFields does not override isTrackController: without a track drive, the drive rows are
    /// missing in both modes.
    /// </summary>
    public override List<string> GetEditableFields(bool isAllFields) =>
    [
        .. base.GetEditableFields(isAllFields), nameof(HullTitleLabel), nameof(hullVisiblity),
        .. isTrackController
            ? (string[])[nameof(engineTorque), nameof(reversingEngineTorque), nameof(brakeTorque), nameof(maxSpeed), nameof(minSpeed), nameof(steerTorque), nameof(maxAngularVelocity)]
            : []
    ];
}
