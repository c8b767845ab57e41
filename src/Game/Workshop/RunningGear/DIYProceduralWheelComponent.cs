namespace Vantrel.Core.Data;

/// <summary>Sits on the model of a wheel and says how large it was made.</summary>
public sealed class DIYProceduralWheelConfigComponent : SceneComponent
{
    public float WheelWidth = 1;
    public float WheelRadius = 1;
}

/// <summary>Sits on the model of a swinging arm.</summary>
public sealed class DIYProceduralRoadWheelMountComponent : SceneComponent
{
    public Transform? armTransform;

    /// <summary>Where the model stands, seen from the wheel.</summary>
    public Vector3 localOffset;
}

/// <summary>All wheels that turn together at one end of an axle.</summary>
public sealed class DIYProceduralWheelComponent : SceneComponent
{
    /// <summary>However many a design asks for.</summary>
    private const int MaxWheelsPerAxle = 8;

    [Stored] private SceneObject? _wheel;
    private ObjectPoolComponent? _wheels;
    private int _perAxle = 1, _index;
    private float _spacing, _width, _radius, _offset;
    private bool _isInterleaved, _isOddInterleaved;

    public void Init(SceneObject wheelModel) => _wheel = wheelModel;

    /// <param name="perAxle">How many wheels stand side by side.</param>
    /// <param name="spacing">Between two of them.</param>
    /// <param name="width">Of one wheel.</param>
    /// <param name="radius">Of one wheel.</param>
    /// <param name="offset">Of the innermost one, outwards.</param>
    public void InitialParameters(int perAxle, float spacing, float width, float radius, float offset)
    {
        (_perAxle, _spacing, _width, _radius, _offset, _index) = (perAxle, spacing, width, radius, offset, 0);
        Rebuild();
    }

    /// <summary>Wheels that overlap stand further out at every other axle.</summary>
    public void InitInterleaved(int wheelIndex, bool interleaved, bool oddWheelInterleave)
    {
        (_index, _isInterleaved, _isOddInterleaved) = (wheelIndex, interleaved, oddWheelInterleave);
        Rebuild();
    }

    private void Rebuild()
    {
        if (_wheel is null)
            return;

        _wheels ??= new ObjectPoolComponent(_wheel);
        _wheels.Clear();
        DIYProceduralWheelConfigComponent? made = _wheel.Get<DIYProceduralWheelConfigComponent>();
        float diameter = _radius / (made?.WheelRadius ?? 1), thickness = _width / (made?.WheelWidth ?? 1);
        float first = _offset + (_isInterleaved && _index % 2 == 1 == _isOddInterleaved ? _width : 0);
        for (int i = 0; i < Math.Min(_perAxle, MaxWheelsPerAxle); i++)
        {
            Transform wheel = _wheels.Get().Transform;
            wheel.LocalPosition = new Vector3(first + (_width + _spacing) * i, 0, 0);
            wheel.LocalScale = new Vector3(thickness, diameter, diameter);
        }
    }
}
