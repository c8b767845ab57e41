namespace Vantrel.Core;

/// <summary>On each vehicle that bears decals. While there is any, decals are drawn.</summary>
public sealed class DecalReferenceComponent : SceneComponent
{
    public static int ReferCount { get; private set; }

    /// <summary>Gives an object one, unless it has.</summary>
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
