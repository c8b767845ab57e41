using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Puts the crew and all modules under the skin, made smaller where there is little room.</summary>
public sealed class AircraftModulePlacer(Airframe frame, Shapes shapes)
{
    private const float CrewHitPoints = 18, MinFraction = 0.3f;

    private readonly List<InnerModule> _modules = [];

    /// <summary>GUID that links an engine's damage module to its thrust.</summary>
    public static string EngineGuid(int number) => $"engine-{number}";

    public List<InnerModule> Fill()
    {
        AircraftFile file = frame.File;
        float tough = file.HitPoints / 250f;
        ChartMesh man = Crewman.Seated(shapes).Transformed(Matrices.At(0, -0.45f, 0));
        foreach ((int seat, Vector3 head) in file.Crew.Index())
            Fit(new InnerModule("Crew", seat == 0 ? "Driver_Commander" : "Gunner", CrewHitPoints, man, Serves: GunOf(seat)), head - Vector3.UnitY * 0.42f);

        Vector3[] engines = [.. file.Engines.SelectMany(engine => file.IsHelicopter ? [engine.At] : Both(engine.At))];
        foreach ((int number, Vector3 at) in engines.Index())
            Fit(Part(EInternalModuleType.Engine, 55 * tough) with { Serves = EngineGuid(number) }, at, new Vector3(0.7f, 0.75f, file.IsJet ? 3.6f : 1.6f));
        foreach (Vector3 at in file.Tanks.SelectMany(Both))
            Fit(Part(EInternalModuleType.OilTank, 30 * tough), at, new Vector3(0.8f, 0.55f, 0.9f));

        // The aircraft is lost with its spar or its tail boom. Outer wings and cables are ordinary parts, of which it may lose some.
        WingShape wing = frame.Wings[0];
        foreach ((float span, InnerModule part) in new[]
        {
            (0.35f, Part(EInternalModuleType.MainStructure, 70 * tough)), (0.68f, Part(EInternalModuleType.WingSurface, 35 * tough))
        })
        {
            float depth = Vector3.Distance(wing.At(span, 0.35f, 1), wing.At(span, 0.35f, -1));
            foreach (Vector3 at in Both(wing.At(span, 0.35f, 0)))
                Fit(part, at, new Vector3(wing.Length * 0.3f, depth * 0.5f, wing.Chord(span) * 0.3f), Matrices.TurnZ(Sign(at.X) * Asin(wing.Outwards.Y) / Matrices.Degree));
        }

        Loft fuselage = frame.Bodies[0];
        Vector3 Axis(float share) => (fuselage.At(0, fuselage.Rear * share) + fuselage.At(0.5f, fuselage.Rear * share)) / 2;
        Fit(Part(EInternalModuleType.MainStructure, 70 * tough), Axis(0.5f), new Vector3(0.4f, 0.5f, -fuselage.Rear * 0.25f));
        Fit(Part(EInternalModuleType.SurfaceControlRope, 25 * tough), Axis(0.75f), new Vector3(0.15f, 0.15f, -fuselage.Rear * 0.2f));
        return _modules;

        static Vector3[] Both(Vector3 at) => [.. Sides.Of(at.X).Select(side => at with { X = at.X * side })];
        static InnerModule Part(EInternalModuleType kind, float hitPoints) => new($"{kind}", "", Round(hitPoints), new ChartMesh());
    }

    /// <summary>
    /// The gun of the turret that a crewman operates; null if there is none. Each turret is operated by the crewman who sits nearest to it, the pilot
    /// excepted.
    /// </summary>
    private string? GunOf(int seat)
    {
        AircraftFile file = frame.File;
        int gun = 0;
        foreach (WeaponFile weapon in file.Weapons)
        {
            if (seat > 0 && weapon.Turret is { } turret
                && Enumerable.Range(1, file.Crew.Length - 1).MinBy(man => Vector3.Distance(file.Crew[man], file.Turrets[turret].At)) == seat)
                return Mount.GunGuid(gun);
            gun += weapon.AllPoints.Count();
        }

        return null;
    }

    private void Fit(InnerModule module, Vector3 at, Vector3 size, Matrix4x4? turn = null) =>
        Fit(module with { Shape = shapes.Box(Vector3.Zero, size, 0, Surface.Steel).Transformed(turn ?? Matrix4x4.Identity) }, at);

    private void Fit(InnerModule module, Vector3 at)
    {
        for (float scale = 1; scale > MinFraction; scale -= 0.05f)
        {
            ChartMesh placed = module.Shape.Transformed(Matrix4x4.CreateScale(scale) * Matrices.At(at));
            if (!placed.Vertices.Select(vertex => vertex.Position).Distinct().All(frame.Skin.Contains))
                continue;
            _modules.Add(module with { Shape = placed });
            return;
        }

        throw new ContentException(
            $"There is no room for {module.Kind} {module.Roles} at {at:0.00}: even at a third of its size it sticks out of the skin. Move it, or make the aircraft roomier there.");
    }
}
