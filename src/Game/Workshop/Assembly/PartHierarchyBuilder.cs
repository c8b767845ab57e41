namespace Vantrel.Core;

/// <summary>Attaches the parts of a design to each other.</summary>
internal sealed class PartHierarchyBuilder(DIYUserDefined design, DIYRuntimeBindingData[] bindings, Transform root)
{
    public void Build()
    {
        // If several parts have the same GUID, the first one gets the children.
        var byGuid = new Dictionary<string, DIYRuntimeBindingData>();
        foreach (DIYRuntimeBindingData binding in bindings)
        {
            byGuid.TryAdd(binding.rule.ruleGuid, binding);
            binding.runtimeSlotInfos = [.. binding.reference!.GetSlotTransforms().Select(static slot => new DIYRuntimeSlotInfo { slotTransform = slot })];
        }

        foreach (DIYRuntimeBindingData binding in bindings)
            binding.parent = binding.rule.parentRuleGuid.Length > 0 ? byGuid.GetValueOrDefault(binding.rule.parentRuleGuid) : null;

        // Place parents before their children, since a part takes its children along when it is placed.
        ILookup<DIYRuntimeBindingData?, DIYRuntimeBindingData> above = bindings.ToLookup(static binding => binding.parent);
        var open = new Queue<DIYRuntimeBindingData>(above[null]);
        while (open.TryDequeue(out DIYRuntimeBindingData? binding))
        {
            Place(binding, binding.parent);
            foreach (DIYRuntimeBindingData carried in above[binding])
                open.Enqueue(carried);
        }
    }

    private void Place(DIYRuntimeBindingData binding, DIYRuntimeBindingData? parent)
    {
        DIYUserDefined.Rule rule = binding.rule;
        Transform part = binding.instanceObject!.Transform;
        Transform slot = parent is null ? root : SlotOf(parent, rule);
        if (part.Parent != slot)
            part.SetParent(slot, keepWorldPose: false);
        if (parent is null)
            part.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        else
            part.SetLocalPose(rule.deltaPos.ToVector3(), Turn.Euler(rule.localEulerAngles.ToVector3()));

        Vector3 scale = rule.scaleSize.isZero() ? Vector3.One : rule.scaleSize.ToVector3();
        part.LocalScale = scale;

        // Unless the design passes scales on, children of a scaled part keep their own size.
        Vector3 slotScale = design.isApplyParentScale ? Vector3.One : new Vector3(Inverse(scale.X), Inverse(scale.Y), Inverse(scale.Z));
        foreach (DIYRuntimeSlotInfo info in binding.runtimeSlotInfos)
            info.slotTransform.LocalScale = slotScale;
    }

    /// <summary>
    /// The slot that a part is attached to. A design may be older than its parts: if the slot no longer exists, the parent itself is used.
    /// </summary>
    private static Transform SlotOf(DIYRuntimeBindingData parent, DIYUserDefined.Rule rule)
    {
        if (rule.targetSlotIndex >= 0 && rule.targetSlotIndex < parent.runtimeSlotInfos.Length)
            return parent.runtimeSlotInfos[rule.targetSlotIndex].slotTransform;

        GameLog.Error(LogModule.DIY, $"The part '{parent.baseData.GetDisplayName()}' has no slot {rule.targetSlotIndex} for '{rule.GetDisplayName()}'");
        return parent.instanceObject!.Transform;
    }

    private static float Inverse(float scale) => scale == 0 ? 0 : 1 / scale;
}
