namespace Vantrel.Core.Data;

/// <summary>A part of a design as it stands in the scene.</summary>
public sealed class DIYRuntimeBindingData
{
    public required DIYBaseData baseData;
    public required DIYUserDefined.Rule rule;
    public SceneObject? instanceObject;
    public DIYBaseReference? reference;
    public DIYRuntimeSlotInfo[] runtimeSlotInfos = [];

    /// <summary>The part that this one is attached to; null if there is none.</summary>
    public DIYRuntimeBindingData? parent;

    /// <summary>A box for picking the part in the workshop.</summary>
    public BoxCollider? editBoxCollider;

    /// <summary>True if the part's plates, guns and wheels have been assigned to the vehicle.</summary>
    public bool hasUnpackPrefab;

    /// <summary>Replaces the rule object of this binding, also in the boxes for picking the part. Returns the binding.</summary>
    public DIYRuntimeBindingData WithRule(DIYUserDefined.Rule newRule)
    {
        if (newRule == rule)
            return this;

        rule = newRule;
        foreach (MeshRenderer renderer in reference?.renderers ?? [])
        {
            foreach (Transform child in renderer.Exists() ? renderer.Transform.Children : [])
                child.Object.Get<DIYRuleGUIDViewData>()?.rule = newRule;
        }

        return this;
    }

    /// <summary>Fits the picking box to the new shape of a part with one mesh.</summary>
    public void FitEditBox(Mesh mesh)
    {
        if (editBoxCollider is { } box && mesh.Bounds is { IsEmpty: false } bounds)
            (box.Center, box.Size) = (bounds.Center, bounds.Size);
    }

    public bool hasInstanceObject => instanceObject.Exists();

    /// <summary>The node that the part is attached to.</summary>
    public Transform? attachedSlot => instanceObject?.Transform.Parent;

    /// <summary>The nearest ancestor of exactly this type.</summary>
    public DIYRuntimeBindingData? FindAncestor<T>() where T : DIYBaseData
    {
        DIYRuntimeBindingData? at = parent;
        while (at is not null && at.baseData.GetType() != typeof(T))
            at = at.parent;
        return at;
    }
}

public struct DIYRuntimeSlotInfo
{
    public Transform slotTransform;
}
