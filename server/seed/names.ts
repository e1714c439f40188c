/**
 * Word lists from which the simulation draws people, addresses and company names. A draw is scaled
 * by the length of its list, so adding or removing an entry changes who appears for the same seed.
 */
export const womensNames =
  'Aditi Ananya Asha Bhavana Deepa Divya Fatima Geetha Indira Jyothi Kavitha Lakshmi Latha Malini Manjula Meena Nandini Nisha Padma Pooja Priya Radha Rekha Revathi Roopa Sahana Savitha Shanthi Shreya Sneha Sudha Suma Sunitha Usha Vani Veena Vidya Yamuna'.split(
    ' ',
  )
export const mensNames =
  'Ajay Amit Anand Arjun Arun Ashok Balaji Chetan Dinesh Farhan Ganesh Gopal Harish Imran Jagadish Karthik Kiran Lokesh Mahesh Manoj Mohan Nagaraj Naveen Nikhil Prakash Pradeep Raghu Rajesh Ramesh Rohan Sandeep Sanjay Santosh Shankar Srinivas Suresh Vijay Vinod'.split(
    ' ',
  )
/**
 * Used for both genders, and also as the first word of supplier and clinic names.
 */
export const familyNames =
  'Acharya Bhat Chavan Desai Fernandes Gowda Hegde Iyengar Joshi Kamath Khan Kulkarni Kumar Menon Murthy Naik Nair Pai Patil Pinto Prabhu Rai Rao Reddy Sharma Shenoy Shetty Singh Srinivasan Upadhyaya Varma'.split(
    ' ',
  )
export const streets = [
  'MG Road',
  'Temple Street',
  'Station Road',
  'Market Road',
  'Lake View',
  'Church Street',
  '5th Cross',
  'Gandhi Nagar',
]
export const cities = ['Bengaluru', 'Mysuru', 'Mangaluru', 'Hubballi', 'Udupi', 'Shivamogga']
