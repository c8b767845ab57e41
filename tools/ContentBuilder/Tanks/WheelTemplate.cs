using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes the template from which the game creates the sprung wheels of a vehicle on tracks or tyres. Heavy vehicles get stronger springs.
/// </summary>
public static class WheelTemplate
{
    // At rest the spring is compressed by half its travel, and a little more for the weight, so that the wheel can move up and down.
    private const float Travel = 0.3f, Rest = 0.5f, Sinking = 0.07f, Gravity = 9.81f, Damping = 0.28f;

    /// <summary>Distance by which the wheels hang higher than in the model, so that the vehicle stands on the ground at rest.</summary>
    public static float Lift(GearFile gear) => Travel * (1 - Rest) - Sinking - gear.LinkHeight;

    /// <summary>The template for a vehicle; null if it has no wheels.</summary>
    public static SceneNode? For(VehicleFile vehicle) => vehicle switch
    {
        { Gear: { } gear } => Make(vehicle.Mass / (new TrackBelt(gear).Axles.Length * 2), gear.WheelRadius, lift: 0, grip: 3, pushedAt: 0.4f),

        // Tyres slide before the vehicle tips over. Their forces act so high up that it hardly leans.
        { Tyres: { } tyres } => Make(vehicle.Mass / (tyres.Axles.Length * 2), tyres.Radius, Travel * (1 - Rest) - Sinking, grip: 1.6f, pushedAt: tyres.Radius * 1.5f),
        _ => null
    };

    private static SceneNode Make(float load, float radius, float lift, float grip, float pushedAt)
    {
        float spring = load * Gravity / Sinking;
        return new SceneNode("TankWheelCollider").With("WheelCollider", new JsonObject
        {
            ["radius"] = radius,
            ["center"] = SceneNode.Vector(Vector3.UnitY * lift),
            ["mass"] = 20,
            ["suspensionDistance"] = Travel,
            ["forceAppPointDistance"] = pushedAt,
            ["suspensionSpring"] = new JsonObject
            {
                ["spring"] = spring,
                ["damper"] = Damping * 2 * Sqrt(spring * load),
                ["targetPosition"] = Rest
            },
            ["forwardFriction"] = Friction(stiffness: 1.1f),
            ["sidewaysFriction"] = Friction(grip)
        });
    }

    private static JsonObject Friction(float stiffness) => new()
    {
        ["extremumSlip"] = 1,
        ["extremumValue"] = 1,
        ["asymptoteSlip"] = 1,
        ["asymptoteValue"] = 1,
        ["stiffness"] = stiffness
    };
}
