/*
 * Creates the weapons and turrets of an aircraft from its data and the places its model provides.
 * CreateFireSystems pairs the two by index; CreateWeapons adds one fire system for each muzzle,
 * Converge then aims fixed guns at a common point, and CreateTurret adds the controllers, on
 * wrapped nodes if the data asks for it. Results collect in the lists of flightComponents. The
 * body, the turret target and the model's final place in the scene must be ready before.
 */
namespace Vantrel.Core;

// Weapons and turrets in the assembly.
public sealed partial class FlightInitSystem
{
    /// <summary>Name under which the profile stores the player's convergence distance for each aircraft.</summary>
    public const string ConvergenceProperty = "WeaponConvergence";

    /// <summary>
    /// How far ahead of Anchor the turret target lies until something moves it.
    /// </summary>
    private const float TurretRestDistance = 500;

    /// <summary>Distance at which the lines of fire of fixed guns cross, in metres.</summary>
    public int ConvergenceDistance => InstanceNetType == InstanceNetType.LocalPlayer
        ? CommonDataManager.Instance.GetPropertyValue(ConvergenceProperty, VehicleInfo!.GetLoadGUID(), flightTextData!.CrossingDistance)
        : flightTextData!.CrossingDistance;

    /// <summary>
    /// Converge turns the muzzle transforms that the new weapons already hold, so they fire along
    /// the corrected lines. It needs at least two muzzles, as a single gun has nothing to cross
    /// with.
    /// </summary>
    private void CreateFireSystems(FlightReferenceManager parts)
    {
        foreach ((FlightFireData group, FlightFireRefer places) in flightTextData!.flightFireDatas.Zip(parts.flightFireRefers))
        {
            CreateWeapons(group, places);
            if (group is { enableConvergence: true, IsGun: true } && places.FFPoints.Length > 1)
                Converge(places.FFPoints);
        }

        foreach ((FlightTurretData turret, FlightTurretRefer places) in flightTextData.flightTurretDatas.Zip(parts.flightTurretRefers))
            CreateTurret(turret, turret.isWrapper ? Wrap(places) : places);
    }

    /// <summary>
    /// The data decides the number of weapons, the model where they sit. Muzzles beyond
    /// firePoints.Length get no weapon, and a muzzle without a matching store gets null.
    /// </summary>
    private void CreateWeapons(FlightFireData group, FlightFireRefer places)
    {
        FlightFireSndxComponent? sound = CreateSound(group, places.FFPoints);
        List<FlightFireSystem> all = flightComponents.fireSystems;
        int first = all.Count, count = group.firePoints.Length;
        foreach ((int number, SceneObject muzzle) in places.FFPoints.Take(count).Index())
        {
            // all.Count is read before the new weapon is appended, so fireIndex equals its place
            // in the list. Shot ids depend on that, so the list must not be reordered.
            all.Add(Entity!.Add<FlightFireSystem, FlightFireSystemConfig>(new()
            {
                flightInitSystem = this,
                fireIndex = all.Count,
                sndxComponent = sound,
                ffPoint = muzzle.Transform,
                store = places.stores.ElementAtOrDefault(number),
                fireData = group,
                planeRigid = flightComponents.rigid
            }));
        }

        // Links the group into a ring in which the first weapon has the turn. With three weapons,
        // 0 leads to 1, 1 to 2, and 2 back to 0, as (2 + 1) % 3 = 0. The offset first skips the
        // weapons of earlier groups.
        for (int i = 0; i < count && group.isFireTurns; i++)
        {
            all[first + i].nextFireSystem = all[first + (i + 1) % count];
            all[first + i].isInFireTurn = i == 0;
        }
    }

    /// <summary>
    /// One sound component serves the whole group. If the group has no valid sound, one is looked
    /// up by nation and first bullet and written back into the group; if none is found, the weapons
    /// stay without a component.
    /// </summary>
    private FlightFireSndxComponent? CreateSound(FlightFireData group, SceneObject[] muzzles)
    {
        if (group.sndxBulletSound?.IsAllEventReferenceValid() != true)
            group.sndxBulletSound = SndxCompatibleManager.Instance.GetBulletSound(flightTextData!.nationType, group.Bullets[0]);
        if (group.sndxBulletSound is null)
            return null;

        FlightFireSndxComponent sound = Entity!.Add<FlightFireSndxComponent, FlightFireSndxComponentConfig>(
            new() { sndxSound = group.sndxBulletSound, flight = this, firePoints = muzzles });
        flightComponents.sndxComponents.Add(sound);
        return sound;
    }

    /// <summary>
    /// Works in world space. The mean position plus the mean direction times the distance gives the
    /// crossing point. Two parallel guns at x = -2 and x = 2 with a distance of 300 meet at x = 0,
    /// 300 ahead, so each turns inwards by about 0.4 degrees.
    /// </summary>
    private void Converge(SceneObject[] muzzles)
    {
        Vector3 middle = Vector3.Zero, ahead = Vector3.Zero;
        foreach (SceneObject muzzle in muzzles)
        {
            middle += muzzle.Transform.Position / muzzles.Length;
            ahead += muzzle.Transform.Forward;
        }

        Vector3 crossing = middle + VectorMath.NormalizeOrZero(ahead) * ConvergenceDistance;
        // The model's up axis fixes the roll of the muzzles, so they stay upright relative to a
        // tilted aircraft.
        foreach (SceneObject muzzle in muzzles)
            muzzle.Transform.LookAt(crossing, Body!.Up);
    }

    private void CreateTurret(FlightTurretData data, FlightTurretRefer places)
    {
        TurretController turret = Entity!.Add<TurretController, TurretControllerConfig>(new()
        {
            turretTransform = places.Turret,
            gunTransform = places.Gun,
            dymTransform = places.Dym,
            turretParamProvider = data,
            baseInitSystem = this
        });
        turret.AddTargetProvider(new TurretTransformTargetProvider(flightComponents.turretTarget!, priority: 0));
        flightComponents.turretControllers.Add(turret);
    }

    /// <summary>
    /// Gives each part of a turret a parent node with the axes of the aircraft. The node of
    /// the gun is a child of the turret's, that of the recoiling part a child of the gun's.
    /// </summary>
    private FlightTurretRefer Wrap(FlightTurretRefer places)
    {
        // The wrappers are created first, each beside its part, and only then nested. All three
        // parts must be present. The controller later turns the wrappers, and the parts follow as
        // children.
        Transform turret = CreateWrapper(places.Turret!), gun = CreateWrapper(places.Gun!), dym = CreateWrapper(places.Dym!);
        dym.SetParent(gun);
        gun.SetParent(turret);
        return new FlightTurretRefer { Turret = turret, Gun = gun, Dym = dym };
    }

    private Transform CreateWrapper(Transform part)
    {
        // The wrapper takes the part's place: same parent, position and scale, but the aircraft's
        // rotation instead of the part's own. The part moves in last, when the wrapper's pose is
        // complete.
        Transform wrapper = Scene.Create("Wrapper", part.Parent).Transform;
        wrapper.LocalPosition = part.LocalPosition;
        wrapper.LocalScale = part.LocalScale;
        wrapper.Rotation = GetRotation();
        part.SetParent(wrapper);
        return wrapper;
    }
}
