namespace Vantrel.Core;

/// <summary>An armour plate. Its thickness is a number and does not depend on its shape.</summary>
[LuaApi]
public sealed class HitBox : BaseArmorMono
{
    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    public EHitBoxType hitBoxType;

    /// <summary>In millimetres.</summary>
    public int Armor = 90;

    /// <summary>Whether the plate has another thickness against shaped charges.</summary>
    public bool IsOverrideAntiHEATArmor;
    public int AntiHEATArmor = 90;
    public ArmorMaterial? armorMaterial;

    /// <summary>A reactive element that has gone off leaves a gap of this radius.</summary>
    public float reactiveArmorSize = 0.5f;
    public float reactiveMaxProtectPenetration = 200;
    public bool isOverrideParent;
    public string parentPath = "";

    public enum EHitBoxType { Simple = 0, IntermittentArmor = 1, TrackWheel = 2, ReactiveArmor = 3 }

    /// <summary>The middle of the plate, which is rarely where its object stands.</summary>
    public VirtualTransform centerBounds { get; private set; }

    /// <summary>Opacity of the plate in the workshop, from 0 to 1.</summary>
    [NotStored] public float transparency = 0.3f;

    public HitBoxComponent? Component => ArmorComponent as HitBoxComponent;
    public bool isReactiveArmor => hitBoxType == EHitBoxType.ReactiveArmor;

    /// <summary>Makes it a plate of this unit.</summary>
    /// <param name="initSystem">The unit.</param>
    /// <param name="resetTags">Whether to put it on the layer where shells look for plates.</param>
    public void Initialized(BaseInitSystem initSystem, bool resetTags)
    {
        MeshRenderer? renderer = Object.Get<MeshRenderer>();
        centerBounds = new VirtualTransform(Transform, renderer is null ? Vector3.Zero : Transform.ToLocal(renderer.Bounds.Center));
        if (resetTags)
        {
            Object.Layer = SceneLayers.HitBoxLayer;
            Object.Tag = SceneTags.HitBox;
        }

        if (renderer is not null && GameDataManager.GetIsEnablePhysicsOpts(initSystem.IsLocalPlayer()))
            renderer.Enabled = false;
        BaseArmorComponent.Attach<HitBoxComponent>(this, initSystem);
    }

    public override string GetDisplayName() => Object.Name;

    public Color GetTransparentColor(Color color) => color with { A = transparency };

    public override void RefreshVisual() => LoadLook().Forget("The look of a plate");

    private async Task LoadLook()
    {
        if (Object.Get<MeshRenderer>() is not { } renderer || await HitBoxMaterialManager.Instance.GetMaterialAsync(hitBoxType) is not { } material || !renderer.Exists())
            return;

        renderer.Material = material;
        renderer.Overrides.Set(BaseColor, GetTransparentColor(material.GetColor(BaseColor)));
    }
}
