namespace Vantrel.Core;

/// <summary>A plate of armour on a stand. Tells a player who shoots at it its effective thickness against that shell, from that angle.</summary>
public sealed class ProvingPlate : SceneComponent
{
    private const float NoticeMilliseconds = 4000;

    /// <summary>In millimetres.</summary>
    public int armor;

    public void Strike(BulletData shell, IBaseFireSystem? gun, Vector3 direction, Vector3 normal, float distance)
    {
        if (gun?.baseInitSystem?.IsLocalPlayer() != true)
            return;

        int effective = shell.CalculateEffectiveArmor(direction, normal, armor), penetration = shell.GetPenetration(gun, distance);
        string verdict = penetration >= effective ? LocalizationManager.Get("PlatePierced") : LocalizationManager.Get("PlateHeld");
        GameDialog.ShowToast(string.Format(verdict, effective, penetration), NoticeMilliseconds);
    }
}
