/*
 * Changes how the inspected vehicle's plates and modules look, and puts their look back
 * afterwards. ShowVisuals records the state of each renderer in _borrowed, then enables it and
 * adds outlines for some kinds of module. HandleStaticArmor colours the plates by their armour,
 * and HandleDisplayModule hides or shows them. Neither records anything, so both rely on
 * ShowVisuals having run first. RestoreVisuals undoes it all from _borrowed and _outlines.
 */
namespace Vantrel.RPNCore;

// Colours of plates and modules.
public sealed partial class ArmorInspector
{
    private const float STATIC_TINT_ALPHA = 0.85f, IntermittentAlpha = 0.2f;

    private static readonly ShaderProperty PROPERTY_BASE_COLOR = ShaderProperty.Id("_BaseColor");
    private static readonly Color ReactiveColor = new(0.95f, 0.55f, 0.15f, STATIC_TINT_ALPHA), AmmunitionOutline = new(1, 235f / 255, 4f / 255);

    /// <summary>Colours from the vehicle's thinnest plate to its thickest.</summary>
    private static readonly Color[] ArmorGradient = [new(0.19f, 0.70f, 0.80f), new(0.93f, 0.83f, 0.26f), new(0.80f, 0.27f, 0.18f)];

    private static readonly Color[] IntermittentGradient = [new(0.55f, 0.80f, 0.92f), new(0.32f, 0.55f, 0.88f), new(0.60f, 0.42f, 0.85f)];

    /// <summary>Original state of each renderer of plates and modules.</summary>
    private readonly List<(MeshRenderer Renderer, bool WasEnabled, Material[] Materials)> _borrowed = [];

    /// <summary>
    /// Created by ShowVisuals, one per outlined kind of module, and destroyed by RestoreVisuals.
    /// </summary>
    private readonly List<Outline> _outlines = [];

    /// <param name="t">0 for the thinnest plate of the vehicle, 1 for the thickest.</param>
    public static Color ColorOfPlate(HitBox.EHitBoxType type, float t) => type switch
    {
        HitBox.EHitBoxType.Simple => SampleGradient(ArmorGradient, t) with { A = STATIC_TINT_ALPHA },
        HitBox.EHitBoxType.IntermittentArmor or HitBox.EHitBoxType.TrackWheel => SampleGradient(IntermittentGradient, t) with { A = IntermittentAlpha },
        HitBox.EHitBoxType.ReactiveArmor => ReactiveColor,
        _ => Color.White
    };

    /// <summary>
    /// Needs three keys. The halves meet at the middle one: 0.25 gives the midpoint of the first
    /// two, 0.5 exactly the second, 0.75 the midpoint of the last two.
    /// </summary>
    private static Color SampleGradient(Color[] keys, float t) => t < 0.5f ? Color.Lerp(keys[0], keys[1], 2 * t) : Color.Lerp(keys[1], keys[2], 2 * t - 1);

    /// <summary>
    /// Null means no outline, as for WheelOrTrack.
    /// </summary>
    private static Color? OutlineOf(EInternalModuleType type) => type switch
    {
        EInternalModuleType.Transmission or EInternalModuleType.Engine or EInternalModuleType.Traversing or
            EInternalModuleType.Breech or EInternalModuleType.Crew or EInternalModuleType.Barrel => Color.White,
        EInternalModuleType.AmmoShell => AmmunitionOutline,
        _ => null
    };

    /// <summary>
    /// Null if the piece no longer exists or has no renderer, so callers must allow for both.
    /// </summary>
    private static MeshRenderer? RendererOf(BaseArmorMono piece) => piece.Exists() ? piece.Object.Get<MeshRenderer>() : null;

    /// <summary>
    /// Call RestoreVisuals before calling this again: a second run would record the altered look as
    /// the original one.
    /// </summary>
    private void ShowVisuals()
    {
        IReadOnlyList<InternalModule> modules = VehicleModuleUtil.GetModules(Vehicle);
        foreach (BaseArmorMono piece in _hitBoxList.Concat<BaseArmorMono>(modules))
        {
            if (RendererOf(piece) is not { } renderer)
                continue;

            // Must come before the changes below. The materials are copied into a new array, which
            // stays empty for a renderer without any.
            _borrowed.Add((renderer, renderer.Enabled, [.. renderer.Materials]));
            renderer.Enabled = true;
            // Modules that have a material keep it, and plates get theirs only in
            // HandleStaticArmor.
            if (piece is InternalModule module && renderer.Material is null)
            {
                // An opaque track would hide everything on the floor of the hull.
                bool isTrack = module.moduleType == EInternalModuleType.WheelOrTrack;
                renderer.Material = isTrack ? IntermittentStaticMaterial : ModuleMaterial;
                renderer.Overrides.Set(PROPERTY_BASE_COLOR, InternalModule.GetTypeColor(module.moduleType) with { A = isTrack ? IntermittentAlpha : 1 });
            }
        }

        // Each outline needs a full-screen pass of its own, so all modules of a type share one.
        foreach (IGrouping<EInternalModuleType, InternalModule> kind in modules.GroupBy(static module => module.moduleType))
        {
            if (OutlineOf(kind.Key) is not { } color)
                continue;

            Outline outline = OutlineHelper.CreateOutlineWithDefaultParams(Scene.Create($"{kind.Key} outline", Transform), null, color);
            outline.Viewer = _armorCamera;
            OutlineHelper.AddTargets(outline, kind.Select(RendererOf));
            _outlines.Add(outline);
        }
    }

    private void RestoreVisuals()
    {
        // A renderer may have been destroyed since it was recorded, so only existing ones are
        // restored.
        foreach ((MeshRenderer renderer, bool wasEnabled, Material[] materials) in _borrowed.Where(static one => one.Renderer.Exists()))
        {
            (renderer.Enabled, renderer.Materials) = (wasEnabled, materials);
            if (materials.Length == 0)
                renderer.Overrides.Clear();
        }

        foreach (Outline outline in _outlines.Where(static outline => outline.Exists()))
            outline.Object.Destroy();

        _borrowed.Clear();
        _outlines.Clear();
    }

    private void HandleStaticArmor(InspectStaticArmorEvent request)
    {
        DeactivateProtectionView();
        // Min and Max throw on an empty list.
        if (_hitBoxList.Count == 0)
            return;

        BulletData? shell = request.TestBullet;
        // The range depends on the shell and covers plates of every type, so another shell can
        // change a plate's colour.
        int min = _hitBoxList.Min(plate => plate.GetArmor(shell)), max = _hitBoxList.Max(plate => plate.GetArmor(shell));
        foreach (HitBox plate in _hitBoxList)
        {
            if (RendererOf(plate) is not { } renderer)
                continue;

            renderer.Material = plate.hitBoxType == HitBox.EHitBoxType.Simple ? StaticArmorMaterial : IntermittentStaticMaterial;
            // With min 10 and max 110, a plate of 60 gets 50 / 100 = 0.5, the middle colour. Equal
            // plates would give 0 / 0, so they get 0. The cast prevents integer division.
            renderer.Overrides.Set(PROPERTY_BASE_COLOR, ColorOfPlate(plate.hitBoxType, min == max ? 0 : (float)(plate.GetArmor(shell) - min) / (max - min)));
        }
    }

    private void HandleDisplayModule(InspectDisplayModuleEvent request)
    {
        // Hides the plates while modules are displayed, and otherwise enables them all, whatever
        // their recorded state.
        foreach (HitBox plate in _hitBoxList)
            RendererOf(plate)?.Enabled = !request.isDisplayModule;
    }
}
