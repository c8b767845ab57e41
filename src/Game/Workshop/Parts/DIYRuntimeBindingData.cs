namespace Vantrel.Core.Data;

/// <summary>A part of a design as it stands in the scene.</summary>
public sealed class DIYRuntimeBindingData
{
    public required DIYBaseData baseData;
    public required DIYUserDefined.Rule rule;
    public SceneObject? instanceObject;
    public DIYBaseReference? reference;
    public DIYRuntimeSlotInfo[] runtimeSlotInfos = [];

    /// <summary>By which the workshop finds the part under a click.</summary>
    public BoxCollider? editBoxCollider;

    /// <summary>Its plates, guns and wheels belong to the vehicle by now.</summary>
    public bool hasUnpackPrefab;

    public bool hasInstanceObject => instanceObject.IsAlive();

    /// <summary>What it hangs on.</summary>
    public Transform? attachedSlot => instanceObject?.Transform.Parent;
}

public struct DIYRuntimeSlotInfo
{
    public Transform slotTransform;
}
