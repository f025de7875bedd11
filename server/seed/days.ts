/** A moment of the day that lies so many days from now; before today with a minus. */
export function dayAt(days: number, time = '12:00', now = new Date()): Date {
  const [hours, minutes] = time.split(':').map(Number)
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hours, minutes)
}
