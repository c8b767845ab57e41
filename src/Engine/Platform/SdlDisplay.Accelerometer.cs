/*
 * Supplies acceleration in the image's axes: the first reading opens the sensor, and later ones
 * reuse it, sample it and turn the sample by the display's rotation.
 */
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{
    private SDL_Sensor* _accelerometer;
    private bool _hasSoughtAccelerometer;

    Vector3? IInputHardware.ReadAcceleration()
    {
        if (!_hasSoughtAccelerometer)
            OpenAccelerometer();

        // Until the first reading, all values are 0.
        Vector3 value = default;
        if (_accelerometer == null || !SDL_GetSensorData(_accelerometer, &value.X, 3) || value == Vector3.Zero)
            return null;

        // The sensor's axes are fixed to the device, and do not turn with the image.
        SDL_DisplayID display = SDL_GetDisplayForWindow(_window);
        // A phone that is naturally portrait (0) and held in landscape (1) gives 1 - 0 = 1, so 90
        // degrees. If both orientations are unknown, 1 - 1 leaves the value as it is.
        float turn = QuarterTurns(SDL_GetCurrentDisplayOrientation(display)) - QuarterTurns(SDL_GetNaturalDisplayOrientation(display));
        return Vector3.Transform(value, Turn.About(Vector3.UnitZ, 90 * turn));

        static int QuarterTurns(SDL_DisplayOrientation orientation) => orientation switch
        {
            SDL_DisplayOrientation.SDL_ORIENTATION_PORTRAIT => 0,
            SDL_DisplayOrientation.SDL_ORIENTATION_PORTRAIT_FLIPPED => 2,
            SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE_FLIPPED => 3,
            _ => 1
        };
    }

    private void OpenAccelerometer()
    {
        // Set before anything can fail, so that a device without a sensor is not searched again at
        // each reading.
        _hasSoughtAccelerometer = true;
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_SENSOR))
            return;

        int count = 0;
        SDL_SensorID* sensors = SDL_GetSensors(&count);
        // If a sensor cannot be opened, the field stays null and the next one is tried.
        for (int i = 0; i < count && _accelerometer == null; i++)
        {
            if (SDL_GetSensorTypeForID(sensors[i]) == SDL_SensorType.SDL_SENSOR_ACCEL)
                _accelerometer = SDL_OpenSensor(sensors[i]);
        }

        SDL_free(sensors);
    }
}
