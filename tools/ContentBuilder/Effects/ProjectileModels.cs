namespace Vantrel.ContentBuilder;

/// <summary>Models of projectiles that fly slowly enough to be seen, in their true sizes. They point along Z.</summary>
public static class ProjectileModels
{
    /// <summary>
    /// All models, by the names of their files in the pack of effects. "hole.glb" is no projectile, but the sheet on which shell holes are drawn.
    /// </summary>
    public static IReadOnlyDictionary<string, Func<PlainModel>> All { get; } = new Dictionary<string, Func<PlainModel>>
    {
        ["missile.glb"] = static () => Body(1.2f, 0.075f, nose: 0.18f).Fins(-0.5f, 0.14f, 0.46f).Fins(0, 0.12f, 0.4f),
        ["missile-large.glb"] = static () => Body(3.2f, 0.105f, nose: 0.6f).Fins(-1.35f, 0.45f, 0.65f).Fins(0.85f, 0.16f, 0.42f),
        ["rocket.glb"] = static () => Body(2.9f, 0.061f, nose: 0.45f).Fins(-1.33f, 0.2f, 0.26f),
        ["torpedo.glb"] = static () => Body(7, 0.267f, nose: 0.35f, tail: 1.4f).Fins(-3.2f, 0.55f, 0.53f),
        ["hole.glb"] = static () => new PlainModel().Sheet(1, 1, static (u, v) => (new Vector3(20 * u - 10, 20 * v - 10, 0), Vector3.UnitZ, new Vector2(u, v))),
        ["bomb.glb"] = static () => Body(1.65f, 0.185f, nose: 0.42f, tail: 0.7f).Fins(-0.62f, 0.4f, 0.5f)
    };

    /// <param name="nose">Length of the point.</param>
    /// <param name="tail">Length over which the projectile narrows at the rear.</param>
    private static PlainModel Body(float length, float radius, float nose, float tail = 0.05f)
    {
        float front = length / 2, shoulder = front - nose;
        return new PlainModel().Revolve(
        [
            (-front, 0), (-front, radius * (tail > radius ? 0.25f : 0.8f)), (tail - front, radius),
            (shoulder, radius), (shoulder + 0.4f * nose, 0.88f * radius), (shoulder + 0.78f * nose, 0.52f * radius), (front, 0)
        ]);
    }
}
