namespace Vantrel.Core;

/// <summary>Sits on the model of an aircraft and references its parts by their function.</summary>
public sealed class FlightReferenceManager : SceneComponent
{
    /// <summary>Sets the height of the player's camera.</summary>
    public SceneObject? MainCameraFollowTarget;

    /// <summary>The point at which bots and missiles aim.</summary>
    public SceneObject? BotPoint;
    public DynamicReferenceManager? dynamicReferenceManager;

    /// <summary>The visible model, and the parts for the flight simulation.</summary>
    public SceneObject? refer;
    public SceneObject? dynamics;

    /// <summary>Moves the gear at the triggers "GearDown" and "GearUp". Fixed gear needs none.</summary>
    public Animator? landingAnimator;
    public List<HitBox> hitBoxes = [];
    public List<InternalModule> internalModules = [];

    /// <summary>Parent of the muzzles that are not on a turret.</summary>
    public SceneObject? FFRefer;

    /// <summary>In the order of the lists of <see cref="FlightTextData"/>.</summary>
    public List<FlightFireRefer> flightFireRefers = [];
    public List<FlightTurretRefer> flightTurretRefers = [];

    /// <summary>Textures that a player's own skin replaces.</summary>
    public List<TextureRef> textureRefs = [];

    /// <summary>The renderers at the highest level of detail.</summary>
    public IEnumerable<MeshRenderer> FinestRenderers
    {
        get
        {
            List<MeshRenderer> all = (refer ?? Object).Collect<MeshRenderer>();
            return Object.GetBelow<LodGroup>()?.WithoutCoarser(all) ?? all;
        }
    }

    /// <summary>Reasons why no aircraft can be built from this model and these parameters.</summary>
    public IEnumerable<string> FindMismatches(FlightTextData data)
    {
        if (dynamicReferenceManager is null)
            yield return "its model does not list the parts that make it fly";

        foreach ((int i, FlightFireData group) in data.flightFireDatas.Index())
        {
            SceneObject[] muzzles = flightFireRefers.ElementAtOrDefault(i)?.FFPoints ?? [];
            int found = muzzles.Contains(null) ? Array.IndexOf(muzzles, null) : muzzles.Length;
            if (found < Math.Max(group.firePoints.Length, muzzles.Length) || i >= flightFireRefers.Count)
                yield return $"the weapons '{group.weaponName}' have {group.firePoints.Length} fire points, but the model has {found} for them";
            if (group.Bullets.Count == 0 || group.Bullets.Contains(null))
                yield return $"the belt of the weapons '{group.weaponName}' is empty or has a gap";
            if (!Enum.IsDefined(group.keyType))
                yield return $"the weapons '{group.weaponName}' have no known trigger";
        }

        for (int i = 0; i < data.flightTurretDatas.Count; i++)
        {
            if (flightTurretRefers.ElementAtOrDefault(i) is not { Turret: not null, Gun: not null, Dym: not null })
                yield return $"the model lacks a part of turret {i}";
        }
    }
}

/// <summary>The muzzles of one group of weapons.</summary>
public sealed class FlightFireRefer
{
    public SceneObject[] FFPoints = [];

    /// <summary>The visible bomb or rocket at each muzzle while it is loaded; empty for guns.</summary>
    public SceneObject[] stores = [];
}

/// <summary>The parts that traverse, elevate and recoil.</summary>
public sealed class FlightTurretRefer
{
    public Transform? Turret;
    public Transform? Gun;
    public Transform? Dym;
}
