namespace Vantrel.Core;

/// <summary>Sits on each unit with decals. The renderer draws decals only while there is any such component.</summary>
public sealed class DecalReferenceComponent : SceneComponent
{
    public static int ReferCount { get; private set; }

    /// <summary>Adds the component if the object does not have it.</summary>
    public static void Ensure(SceneObject vehicle) => _ = vehicle.Get<DecalReferenceComponent>() ?? vehicle.Add<DecalReferenceComponent>();

    protected override void OnEnabled() => Count(1);
    protected override void OnDisabled() => Count(-1);

    private static void Count(int more)
    {
        ReferCount += more;
        if (RPNQualityManager.IsValid)
            RPNQualityManager.Instance.SetDecal(ReferCount > 0);
        SceneDepth.Request(ESceneDepthReader.VehicleDecal, ReferCount > 0);
    }
}
