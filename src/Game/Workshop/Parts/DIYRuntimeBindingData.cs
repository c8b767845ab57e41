namespace Vantrel.Core.Data;

/// <summary>A part of a design as it stands in the scene.</summary>
public sealed class DIYRuntimeBindingData
{
    public required DIYBaseData baseData;
    public required DIYUserDefined.Rule rule;
    public SceneObject? instanceObject;
    public DIYBaseReference? reference;
    public DIYRuntimeSlotInfo[] runtimeSlotInfos = [];

    /// <summary>The part that carries it.</summary>
    public DIYRuntimeBindingData? parent;

    /// <summary>By which the workshop finds the part under a click.</summary>
    public BoxCollider? editBoxCollider;

    /// <summary>Its plates, guns and wheels belong to the vehicle by now.</summary>
    public bool hasUnpackPrefab;

    /// <summary>The same part after its rule was replaced by another object.</summary>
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

    /// <summary>For a part of one mesh, after that has got another shape.</summary>
    public void FitEditBox(Mesh mesh)
    {
        if (editBoxCollider is { } box && mesh.Bounds is { IsEmpty: false } bounds)
            (box.Center, box.Size) = (bounds.Center, bounds.Size);
    }

    public bool hasInstanceObject => instanceObject.Exists();

    /// <summary>What it hangs on.</summary>
    public Transform? attachedSlot => instanceObject?.Transform.Parent;

    /// <summary>The nearest part of exactly this kind that carries it.</summary>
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
