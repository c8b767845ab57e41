namespace Vantrel.Core.FPS;

public struct ArmyDynamicVisibleAttachmentConfig
{
    public ArmyInitSystem ArmySystem;
}

/// <summary>Hides the body and weapons of a soldier while he is occluded. His bones are still animated, as he aims by them.</summary>
public sealed class ArmyDynamicVisibleAttachment : OcclusionCullTargetComponent<ArmyDynamicVisibleAttachmentConfig>
{
    private const float BoundingRadiusMargin = 1;

    private readonly List<SceneComponent> _renderers = [];

    public override BaseInitSystem Host => Config.ArmySystem;

    private CharacterMonoComponent Character => Config.ArmySystem.character!;

    public override void OnActivate()
    {
        // Collect the renderers of the body and of the weapons attached to it, but not the capsules.
        Character.Object.Collect(_renderers, inactive: true);
        _renderers.RemoveAll(static part => part is not IVisibleRenderer || !part.Enabled);
        base.OnActivate();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (!Character.IsLeaving)
            RestoreVisible();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _renderers.Clear();
    }

    protected override void BuildProbe(List<VirtualTransform> viewPoints, out int probeIndex, out Transform center, out float radius)
    {
        center = Character.GetHumanoidBone(HumanBone.Hips) ?? Character.Transform;
        viewPoints.Add(Character.Transform);
        viewPoints.Add(center);
        probeIndex = viewPoints.Count;
        viewPoints.Add(Character.GetHumanoidBone(HumanBone.Head) ?? center);
        radius = Character.characterData!.height + BoundingRadiusMargin;
    }

    protected override void RefreshVisible()
    {
        bool isShown = IsVisible || !CommonDataManager.Instance.GetBaseGraphic().isDynamicOcclusion.ToBool();
        foreach (SceneComponent renderer in _renderers)
        {
            if (!renderer.IsGone)
                renderer.Enabled = isShown;
        }

        CharacterManager.SetSpringBone(Character, isShown);
    }
}
